/**
 * Calls `listener` with the height in pixels that the keyboard covers. Returns a function that stops it.
 * In the phone apps the height is 0, because the keyboard makes the page smaller.
 */
export function onKeyboardHeight(listener: (height: number) => void): () => void {
  const view = window.visualViewport
  const onChange = () => {
    const height = Math.max(0, Math.round(innerHeight - view!.height * view!.scale))
    listener(height)
    // Safari also pushes the whole app up to show the field. The page has made room already: a gap would stay above the keyboard.
    if (height && view!.scale === 1) scrollTo(0, 0)
  }
  for (const name of ['resize', 'scroll']) view?.addEventListener(name, onChange)
  return () => {
    for (const name of ['resize', 'scroll']) view?.removeEventListener(name, onChange)
  }
}
