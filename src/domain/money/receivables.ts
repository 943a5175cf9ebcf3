/** The titles that the form of a new matter offers for receivables. */
export const receivableTitles = ['合同律师费', '计量收费', '风险收费', '代付费用', '协商增收']

export const newReceivable = () => ({ title: '', r_amount: '', r_date: '', remark: '' })
export type NewReceivable = ReturnType<typeof newReceivable>
