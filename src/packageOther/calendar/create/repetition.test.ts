import { expect, test } from 'vitest'
import { useRepetition } from './repetition'

test('a rule without a weekday is shown with that of the item, and is sent back unchanged', () => {
  const repeat_rule = '{"freq":"WEEKLY","interval":1}'
  const { label, choices, selectedIndex, rule, fill } = useRepetition({ htime: '2025-03-05 09:00' })
  fill({ repeat_rule, repeat_id: 7 })
  expect(label.value).toBe('每周【周三】')
  expect(choices.value[selectedIndex.value]!.label).toBe('每周（周三）')
  expect(rule.value).toBe(repeat_rule)
})
