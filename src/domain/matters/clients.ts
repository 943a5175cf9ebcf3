/** What a client is. */
export const clientMarks = { 1: '单位', 2: '个人' } as const

/** How far the cooperation with a client has come. */
export const clientStates = { 1: '签约', 2: '意向', 3: '潜在', 4: '终止' } as const
export type ClientState = keyof typeof clientStates
