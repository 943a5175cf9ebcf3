/** How far an expense has been paid back to who spent it. */
export const reimbursementColours: Record<string, string> = { 无需报销: '', 待报销: 'amber', 已报销: 'green' }

/** How much of a receivable has come in: all, a part, or nothing. */
export const receivableColour = (status: number) => ({ 2: 'amber', 3: 'green' })[status] ?? 'red'
