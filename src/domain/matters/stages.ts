/** A stage of a case or a project. */
export interface Stage {
  id: number
  name: string
  /** 1 for the one in which the matter is now. */
  active: 0 | 1
}

/** Several stages may be active: the last of them counts. */
export const currentStage = (stages: Stage[]) => stages.filter(({ active }) => active === 1).at(-1)

const digits = '零一二三四五六七八九'

/** What the stage at this place, counted from 1, is called as long as it has no name: "阶段二十一". */
export function stageLabel(place: number): string {
  const tens = Math.floor(place / 10)
  const units = place % 10
  if (tens > 9) return `阶段${place}`
  const tensText = tens ? `${tens > 1 ? digits[tens] : ''}十` : ''
  return `阶段${tensText}${units ? digits[units] : ''}`
}
