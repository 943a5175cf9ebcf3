/**
 * Calls `listener` with the height in pixels that the keyboard covers. Returns a function that stops it.
 * In the phone apps the height is 0, because the keyboard makes the page smaller.
 */
export function onKeyboardHeight(listener: (height: number) => void): () => void {
  const view = window.visualViewport
  const onResize = () => listener(Math.max(0, Math.round(innerHeight - view!.height * view!.scale)))
  view?.addEventListener('resize', onResize)
  return () => view?.removeEventListener('resize', onResize)
}
