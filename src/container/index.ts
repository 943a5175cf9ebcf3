/** Navigation, page hooks, events and dialogs for pages. */
import './mouse'

export { address, jsonToString, type Query, readAddress, signInValues, type Values } from './address'
export { emit, off, on } from './events'
export { hideLoading, type ModalOptions, modal, showLoading, startLoading, Tip, toast } from './feedback'
export { waitForTapEnd } from './finger'
export { type LinkTarget, linkTo } from './linkTo'
export {
  onHide,
  onLoad,
  onNearEnd,
  onPullDownRefresh,
  onReachBottom,
  onShareAppMessage,
  onShow,
  onUnload,
  pageTitle,
  type Route,
  type ShareCard,
  usePage,
} from './page'
export { coverLastTap, isTapCovered } from './popups'
export { isNearEnd } from './pullUp'
export {
  closePages,
  currentPath,
  currentQuery,
  currentTitle,
  discardTab,
  dropFromAddress,
  hideTabBar,
  isCovered,
  navigateBack,
  navigateTo,
  pageBelow,
  pageCount,
  pathBelow,
  prepareRefresh,
  pressBack,
  redirectTo,
  reLaunch,
  type Scope,
  showTabBar,
  switchTab,
  trackPage,
} from './stack'
export { scrollTo, systemInfo, waitForDrawing } from './system'
