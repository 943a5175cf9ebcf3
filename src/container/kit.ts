import { Icon } from 'vant'
import { cloneVNode, type SetupContext, type VNode } from 'vue'

// The kit closes its sheets with a cross that has no word for a screen reader; what a page says itself goes before this.
type Setup = (props: { name?: string }, context: SetupContext) => () => VNode
const kit = Icon as unknown as { setup: Setup }
const setup = kit.setup
kit.setup = (props, context) => {
  const draw = setup(props, context)
  const closes = () => props.name === 'cross' && context.attrs.onClick
  return () => (closes() ? cloneVNode(draw(), { role: 'button', 'aria-label': '关闭' }) : draw())
}

// The kit closes a growing text for a moment to measure it: its row stays open meanwhile, or the page would jump to its top.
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
