let lift = () => {}
let lifted = Promise.resolve()
const touched = () => {
  lift()
  lifted = new Promise((resolve) => (lift = resolve))
}
addEventListener('pointerdown', touched, { capture: true })
for (const name of ['pointerup', 'pointercancel']) addEventListener(name, () => lift(), { capture: true })

/** Resolves once the finger is up and its click is handled. Wait for it before moving or blocking what is being tapped. */
export const waitForTapEnd = () => lifted.then(() => new Promise<void>((resolve) => setTimeout(resolve)))
