/**
 * Tells how much of the page the keyboard covers, on every change; answers with what ends it.
 * The phone's shells make the page itself smaller, so that nothing is covered there.
 */
export function onKeyboardHeight(changed: (height: number) => void): () => void {
  const view = window.visualViewport
  const tell = () => changed(Math.max(0, Math.round(innerHeight - view!.height * view!.scale)))
  view?.addEventListener('resize', tell)
  return () => view?.removeEventListener('resize', tell)
}
