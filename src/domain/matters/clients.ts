import { linkedOptions } from './fields/trees.ts'

/** Whether a client is a unit or a person. */
export const clientMarks = { 1: '单位', 2: '个人' } as const

/** The state of the cooperation with a client. */
export const clientStates = { 1: '签约', 2: '意向', 3: '潜在', 4: '终止' } as const
export type ClientState = keyof typeof clientStates

/** The importance of a client. */
export const importanceNames: Record<number, string> = { 1: '次要', 2: '一般', 3: '重要', 4: '核心' }

export interface IndustryNode {
  label: string
  value: number
  children?: { label: string; value: number }[]
}

export const industryOptions = (tree: IndustryNode[]) =>
  linkedOptions(
    tree.map(({ label, value, children }) => ({
      text: label,
      value,
      children: children?.map((it) => ({ text: it.label, value: it.value })),
    })),
  )

export const clientStateOptions = Object.entries(clientStates).map(([value, text]) => ({ value, text }))
