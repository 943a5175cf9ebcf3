let endTouch = () => {}
let touchEnd = Promise.resolve()
const onTouchStart = () => {
  endTouch()
  touchEnd = new Promise((resolve) => (endTouch = resolve))
}
addEventListener('pointerdown', onTouchStart, { capture: true })
for (const name of ['pointerup', 'pointercancel']) addEventListener(name, () => endTouch(), { capture: true })

/** Resolves once the finger is up and its click is handled. Wait for it before moving or blocking what is being tapped. */
export const waitForTapEnd = () => touchEnd.then(() => new Promise<void>((resolve) => setTimeout(resolve)))
