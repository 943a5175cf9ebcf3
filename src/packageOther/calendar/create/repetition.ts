import { computed, reactive, ref } from 'vue'
import { choiceOf, NEVER, OWN_RULE, type RepeatScope, repeatChoices, ruleLabel, ruleText } from '@/domain/schedule/repeat/choices'
import { completeRule, type RepeatRule } from '@/domain/schedule/repeat/series'

/** The repetition of an item. A chosen preset follows the item's start. */
export function useRepetition(form: { htime: string }) {
  /** The rule with which the item came. */
  const stored = ref('')
  const storedLabel = ref('')
  /** How far a change reaches; undefined for an item that does not repeat yet. */
  const scope = ref<RepeatScope>()
  /** A change of one day alone cannot change the rule. */
  const isLocked = computed(() => scope.value === 1)

  const chosen = ref(NEVER)
  const choices = computed(() => repeatChoices(form.htime))
  const own = reactive<RepeatRule>({ freq: 'DAILY', interval: 1, byDay: [], byMonth: [], byMonthDay: [] })
  /** The stored rule stays as it came until the user builds another one. */
  const isEdited = ref(false)
  const isStored = computed(() => isLocked.value || (chosen.value === OWN_RULE && !isEdited.value))

  const rule = computed(() => {
    if (isStored.value) return stored.value
    if (chosen.value !== OWN_RULE) return choices.value[chosen.value]!.rule
    return ruleText(completeRule({ rule: ruleText(own), first: form.htime.slice(0, 10) })!)
  })
  const label = computed(() => (isStored.value ? storedLabel.value : choices.value[chosen.value]!.label))

  function fill({ repeat_rule, repeat_id }: { repeat_rule: string; repeat_id: number }) {
    stored.value = repeat_rule
    scope.value = repeat_rule || repeat_id ? 1 : undefined
    // Parts that the rule leaves open show as the item's own day. `stored` is sent as it came.
    const whole = completeRule({ rule: repeat_rule, first: form.htime.slice(0, 10) })
    const text = whole ? ruleText(whole) : repeat_rule
    storedLabel.value = ruleLabel(text)
    chosen.value = choiceOf(text, form.htime)
    Object.assign(own, whole)
  }
  function choose(choice: number) {
    chosen.value = choice
    isEdited.value = choice === OWN_RULE
  }
  function change(changes: Partial<RepeatRule>) {
    Object.assign(own, changes)
    isEdited.value = true
  }
  return { scope, isLocked, chosen, choices, own, rule, label, fill, choose, change }
}
