// On computers without a touch screen the mouse does what fingers do: it slides rows, turns wheels and swipes pictures.
if (!('ontouchstart' in window)) {
  void import('@vant/touch-emulator')
  let start = new MouseEvent('mousedown')
  let isTouching = false
  for (const name of ['mousedown', 'mouseup'] as const)
    addEventListener(
      name,
      (event) => {
        // Only the left button is a finger.
        if (event.button) return event.stopImmediatePropagation()
        isTouching = name === 'mousedown'
        if (isTouching) start = event
      },
      { capture: true },
    )
  // The page does not hear of a release in a menu, or after a drag by the browser itself: the finger then goes up where it began.
  addEventListener('mousemove', ({ buttons }) => isTouching && !buttons && dispatchEvent(new MouseEvent('mouseup', start)), true)
  // Pictures are swiped. Selected text and links can be dragged.
  addEventListener('dragstart', (event) => event.target instanceof HTMLImageElement && event.preventDefault())
  // After a drag, browsers send a click for a mouse, but none for a finger.
  addEventListener(
    'click',
    (event) => {
      if (!event.detail || Math.hypot(event.clientX - start.clientX, event.clientY - start.clientY) <= 10) return
      event.preventDefault()
      event.stopPropagation()
    },
    { capture: true },
  )
}
