/** Navigation, page hooks, events and dialogs for pages. */
export { address, jsonToString, passedOn, type Query, readAddress, type Values } from './address'
export { emit, off, on } from './events'
export { awaitAnswer, hideLoading, type ModalOptions, modal, showLoading, Tip, toast } from './feedback'
export { tapOver } from './finger'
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
  pressBack,
  redirectTo,
  reLaunch,
  type Scope,
  showBelow,
  showTabBar,
  switchTab,
  whileHere,
} from './stack'
export { nextDrawing, scrollTo, systemInfo } from './system'
