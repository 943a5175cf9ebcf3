/** A field as its definition describes it. The organisation's own fields and those of a procedure are both drawn from this. */
export interface Field {
  field_name: string
  /** "TEXT", "LAW_ORG", "SELECT", "MULTI_SELECT", "DATETIME" (a day), "TIMESTAMP" (a day with its time), "AREA" or "IMAGE". */
  field_type: string
  placeholder?: string | null
  option?: FieldOption[]
  /** Texts to choose from in place of typing one. */
  suggestions?: string[]
}

export interface FieldOption {
  value: string | number
  label: string
}

/** Whether a definition counts for this kind of matter. It names one kind or several: a number, a text, a list, or a text with commas. */
export const appliesTo = (type_id: unknown, kind: string | number) =>
  String(type_id)
    .split(',')
    .some((it) => Number(it) === Number(kind))
