import { computed, reactive, ref } from 'vue'
import {
  CUSTOM_RULE,
  findRepeatChoice,
  NEVER,
  type RepeatScope,
  repeatChoices,
  ruleLabel,
  toRuleText,
} from '@/domain/schedule/repeat/choices'
import { completeRule, type RepeatRule } from '@/domain/schedule/repeat/series'

/** The repetition of an item. A chosen preset follows the item's start. */
export function useRepetition(form: { htime: string }) {
  /** The rule with which the item came. */
  const storedRule = ref('')
  const storedLabel = ref('')
  /** How far a change reaches; undefined for an item that does not repeat yet. */
  const scope = ref<RepeatScope>()
  /** A change of one day alone cannot change the rule. */
  const isLocked = computed(() => scope.value === 1)

  const selectedIndex = ref(NEVER)
  const choices = computed(() => repeatChoices(form.htime))
  const ownRule = reactive<RepeatRule>({ freq: 'DAILY', interval: 1, byDay: [], byMonth: [], byMonthDay: [] })
  /** The stored rule stays as it came until the user builds another one. */
  const isEdited = ref(false)
  const isStoredRule = computed(() => isLocked.value || (selectedIndex.value === CUSTOM_RULE && !isEdited.value))

  const rule = computed(() => {
    if (isStoredRule.value) return storedRule.value
    if (selectedIndex.value !== CUSTOM_RULE) return choices.value[selectedIndex.value]!.rule
    return toRuleText(completeRule({ rule: toRuleText(ownRule), first: form.htime.slice(0, 10) })!)
  })
  const label = computed(() => (isStoredRule.value ? storedLabel.value : choices.value[selectedIndex.value]!.label))

  function fill({ repeat_rule, repeat_id }: { repeat_rule: string; repeat_id: number }) {
    storedRule.value = repeat_rule
    scope.value = repeat_rule || repeat_id ? 1 : undefined
    // Parts that the rule leaves open show as the item's own day. `storedRule` is sent as it came.
    const completedRule = completeRule({ rule: repeat_rule, first: form.htime.slice(0, 10) })
    const text = completedRule ? toRuleText(completedRule) : repeat_rule
    storedLabel.value = ruleLabel(text)
    selectedIndex.value = findRepeatChoice(text, form.htime)
    Object.assign(ownRule, completedRule)
  }
  function chooseRule(choice: number) {
    selectedIndex.value = choice
    isEdited.value = choice === CUSTOM_RULE
  }
  function changeOwnRule(changes: Partial<RepeatRule>) {
    Object.assign(ownRule, changes)
    isEdited.value = true
  }
  return { scope, isLocked, selectedIndex, choices, ownRule, rule, label, fill, chooseRule, changeOwnRule }
}
