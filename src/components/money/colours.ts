/** Colours by the reimbursement state of an expense. */
export const reimbursementColours: Record<string, string> = { 无需报销: '', 待报销: 'amber', 已报销: 'green' }

/** The colour by the status of a receivable: 1 nothing received, 2 a part, 3 all. */
export const receivableColour = (status: number) => ({ 2: 'amber', 3: 'green' })[status] ?? 'red'
