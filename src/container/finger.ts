let lift = () => {}
let lifted = Promise.resolve()
const touched = () => {
  lift()
  lifted = new Promise((resolve) => (lift = resolve))
}
addEventListener('pointerdown', touched, { capture: true })
for (const name of ['pointerup', 'pointercancel']) addEventListener(name, () => lift(), { capture: true })

/** Waits until a tap that is under way has reached what it was meant for: nothing moves or locks under a finger that is still down. */
export const tapOver = () => lifted.then(() => new Promise<void>((resolve) => setTimeout(resolve)))
