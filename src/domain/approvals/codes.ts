const names = ['status', 'result', 'is_lock', 'linktype', 'dsr_type', 'lawyer_id', 'may_edit', 'may_delete']

/** Codes may arrive as texts: "1" is 1. */
export const withCodes = <T extends object>(record: T): T => {
  const given = Object.entries(record).filter(([name, value]) => names.includes(name) && typeof value === 'string' && value)
  return given.length ? { ...record, ...Object.fromEntries(given.map(([name, value]) => [name, Number(value)])) } : record
}
