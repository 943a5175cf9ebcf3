const codeFields = ['status', 'result', 'is_lock', 'linktype', 'dsr_type', 'lawyer_id', 'may_edit', 'may_delete']

/** Codes may arrive as texts: "1" is 1. */
export const withNumericCodes = <T extends object>(record: T): T => {
  const codesAsText = Object.entries(record).filter(([name, value]) => codeFields.includes(name) && typeof value === 'string' && value)
  return codesAsText.length ? { ...record, ...Object.fromEntries(codesAsText.map(([name, value]) => [name, Number(value)])) } : record
}
