import { linkedOptions } from './fields/trees.ts'

/** What a client is. */
export const clientMarks = { 1: '单位', 2: '个人' } as const

/** How far the cooperation with a client has come. */
export const clientStates = { 1: '签约', 2: '意向', 3: '潜在', 4: '终止' } as const
export type ClientState = keyof typeof clientStates

/** How much a client matters. */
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

export const stateOptions = Object.entries(clientStates).map(([value, text]) => ({ value, text }))
