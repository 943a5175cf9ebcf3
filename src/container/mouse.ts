// On computers without a touch screen the mouse does what fingers do: it slides rows, turns wheels and swipes pictures.
if (!('ontouchstart' in window)) {
  void import('@vant/touch-emulator')
  let start = { x: 0, y: 0 }
  addEventListener('mousedown', ({ clientX: x, clientY: y }) => (start = { x, y }), { capture: true })
  // After a drag, browsers send a click for a mouse, but none for a finger.
  addEventListener(
    'click',
    (event) => event.detail && Math.hypot(event.clientX - start.x, event.clientY - start.y) > 10 && event.stopPropagation(),
    { capture: true },
  )
}
