/**
 * Calls `listener` with the height in pixels of the page's lower part that the keyboard covers. Returns a function that stops it.
 * In the phone apps the height is 0, because the keyboard makes the page smaller.
 * `isVisible` tells whether that page is in front, or another one with fields of its own.
 */
export function onKeyboardHeight(listener: (height: number) => void, isVisible: () => boolean): () => void {
  const view = window.visualViewport
  const onChange = () => {
    listener(Math.max(0, Math.round(innerHeight - view!.offsetTop - view!.height * view!.scale)))
    // Safari also pushes the whole app up to show the field. `scrollTo` moves it back, as the page makes room itself.
    if (isVisible() && view!.offsetTop && view!.scale === 1) scrollTo(0, 0)
  }
  for (const name of ['resize', 'scroll']) view?.addEventListener(name, onChange)
  return () => {
    for (const name of ['resize', 'scroll']) view?.removeEventListener(name, onChange)
  }
}
