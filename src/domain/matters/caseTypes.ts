export type CaseType = 1 | 2 | 3 | 4 | 5

/** The kinds of cases, in the order in which they are offered. */
export const caseTypes: Record<CaseType, string> = { 1: '民事案件', 2: '商事案件', 3: '仲裁案件', 4: '刑事案件', 5: '行政案件' }
