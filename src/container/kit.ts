import { Icon } from 'vant'
import { cloneVNode, type SetupContext, type VNode } from 'vue'

// Vant's cross that closes a sheet has no label for screen readers. Attributes that a page sets itself override this one.
type Setup = (props: { name?: string }, context: SetupContext) => () => VNode
const iconComponent = Icon as unknown as { setup: Setup }
const originalSetup = iconComponent.setup
iconComponent.setup = (props, context) => {
  const render = originalSetup(props, context)
  const isCloseButton = () => props.name === 'cross' && context.attrs.onClick
  return () => (isCloseButton() ? cloneVNode(render(), { role: 'button', 'aria-label': '关闭' }) : render())
}

// Vant collapses an autosize textarea for a moment to measure it. Its row keeps the height meanwhile, or the page would jump.
for (const name of ['focus', 'input', 'blur'])
  addEventListener(
    name,
    ({ target }) => {
      const row = target instanceof HTMLTextAreaElement && target.parentElement
      if (!row) return
      row.style.minHeight = `${row.offsetHeight}px`
      requestAnimationFrame(() => (row.style.minHeight = ''))
    },
    { capture: true },
  )

// A tap marks an amount of zero, so that it gives way to what the user types: "0.005000" would be 0 again.
addEventListener('click', ({ target }) => {
  if (target instanceof HTMLInputElement && target.inputMode === 'decimal' && /^0(\.0+)?$/.test(target.value)) target.select()
})

// Some HarmonyOS phones have Chromium 92, which lacks this function.
Object.hasOwn ??= (record, key) => !!Object.getOwnPropertyDescriptor(record, key)

// Chromium before 102 lacks this property: Vue would write `inert="false"`, which style sheets take for true.
if (!('inert' in HTMLElement.prototype))
  Object.defineProperty(HTMLElement.prototype, 'inert', {
    set(this: HTMLElement, isInert: boolean) {
      this.toggleAttribute('inert', isInert)
    },
  })
