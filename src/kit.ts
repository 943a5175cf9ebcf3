import {
  Button,
  Cell,
  CellGroup,
  Checkbox,
  Dialog,
  Field,
  Form,
  Icon,
  Loading,
  NavBar,
  Popup,
  PullRefresh,
  Search,
  Swipe,
  SwipeItem,
  Tab,
  Tabs,
} from 'vant'
import { type App, type Component, defineAsyncComponent } from 'vue'
import 'vant/es/button/style/index'
import 'vant/es/cell/style/index'
import 'vant/es/cell-group/style/index'
import 'vant/es/checkbox/style/index'
import 'vant/es/dialog/style/index'
import 'vant/es/field/style/index'
import 'vant/es/form/style/index'
import 'vant/es/icon/style/index'
import 'vant/es/loading/style/index'
import 'vant/es/nav-bar/style/index'
import 'vant/es/popup/style/index'
import 'vant/es/pull-refresh/style/index'
import 'vant/es/search/style/index'
import 'vant/es/swipe/style/index'
import 'vant/es/swipe-item/style/index'
import 'vant/es/tab/style/index'
import 'vant/es/tabs/style/index'

/** The controls that most pages use. */
const common = [
  Button,
  Cell,
  CellGroup,
  Checkbox,
  Dialog,
  Field,
  Form,
  Icon,
  Loading,
  NavBar,
  Popup,
  PullRefresh,
  Search,
  Swipe,
  SwipeItem,
  Tab,
  Tabs,
]

/** The others come when a page first draws them. */
const later: Record<string, () => Promise<[{ default: Component }, unknown]>> = {
  ActionSheet: () => Promise.all([import('vant/es/action-sheet'), import('vant/es/action-sheet/style/index')]),
  Calendar: () => Promise.all([import('vant/es/calendar'), import('vant/es/calendar/style/index')]),
  Cascader: () => Promise.all([import('vant/es/cascader'), import('vant/es/cascader/style/index')]),
  CheckboxGroup: () => Promise.all([import('vant/es/checkbox-group'), import('vant/es/checkbox-group/style/index')]),
  Collapse: () => Promise.all([import('vant/es/collapse'), import('vant/es/collapse/style/index')]),
  CollapseItem: () => Promise.all([import('vant/es/collapse-item'), import('vant/es/collapse-item/style/index')]),
  DatePicker: () => Promise.all([import('vant/es/date-picker'), import('vant/es/date-picker/style/index')]),
  Divider: () => Promise.all([import('vant/es/divider'), import('vant/es/divider/style/index')]),
  DropdownItem: () => Promise.all([import('vant/es/dropdown-item'), import('vant/es/dropdown-item/style/index')]),
  DropdownMenu: () => Promise.all([import('vant/es/dropdown-menu'), import('vant/es/dropdown-menu/style/index')]),
  Grid: () => Promise.all([import('vant/es/grid'), import('vant/es/grid/style/index')]),
  GridItem: () => Promise.all([import('vant/es/grid-item'), import('vant/es/grid-item/style/index')]),
  Image: () => Promise.all([import('vant/es/image'), import('vant/es/image/style/index')]),
  Picker: () => Promise.all([import('vant/es/picker'), import('vant/es/picker/style/index')]),
  PickerGroup: () => Promise.all([import('vant/es/picker-group'), import('vant/es/picker-group/style/index')]),
  Progress: () => Promise.all([import('vant/es/progress'), import('vant/es/progress/style/index')]),
  Radio: () => Promise.all([import('vant/es/radio'), import('vant/es/radio/style/index')]),
  RadioGroup: () => Promise.all([import('vant/es/radio-group'), import('vant/es/radio-group/style/index')]),
  Rate: () => Promise.all([import('vant/es/rate'), import('vant/es/rate/style/index')]),
  Sidebar: () => Promise.all([import('vant/es/sidebar'), import('vant/es/sidebar/style/index')]),
  SidebarItem: () => Promise.all([import('vant/es/sidebar-item'), import('vant/es/sidebar-item/style/index')]),
  Skeleton: () => Promise.all([import('vant/es/skeleton'), import('vant/es/skeleton/style/index')]),
  Step: () => Promise.all([import('vant/es/step'), import('vant/es/step/style/index')]),
  Stepper: () => Promise.all([import('vant/es/stepper'), import('vant/es/stepper/style/index')]),
  Steps: () => Promise.all([import('vant/es/steps'), import('vant/es/steps/style/index')]),
  SwipeCell: () => Promise.all([import('vant/es/swipe-cell'), import('vant/es/swipe-cell/style/index')]),
  Switch: () => Promise.all([import('vant/es/switch'), import('vant/es/switch/style/index')]),
  TimePicker: () => Promise.all([import('vant/es/time-picker'), import('vant/es/time-picker/style/index')]),
  TreeSelect: () => Promise.all([import('vant/es/tree-select'), import('vant/es/tree-select/style/index')]),
  Uploader: () => Promise.all([import('vant/es/uploader'), import('vant/es/uploader/style/index')]),
}

export function installKit(app: App) {
  for (const control of common) app.use(control)
  for (const [name, load] of Object.entries(later)) {
    app.component(`Van${name}`, defineAsyncComponent({ loader: async () => (await load())[0].default, delay: 0 }))
  }
}
