/**
 * Calls `changed` with the height in pixels that the keyboard covers. Returns a function that stops it.
 * In the phone apps the height is 0, because the keyboard makes the page smaller.
 */
export function onKeyboardHeight(changed: (height: number) => void): () => void {
  const view = window.visualViewport
  const tell = () => changed(Math.max(0, Math.round(innerHeight - view!.height * view!.scale)))
  view?.addEventListener('resize', tell)
  return () => view?.removeEventListener('resize', tell)
}
