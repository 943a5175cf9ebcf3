/** A value that the assistant shall find in a document. */
export interface ExtractionField {
  key: string
  type: 'string' | 'number'
  /** In words for the assistant. */
  description: string
  /** The only texts that it may answer. */
  enum?: string[]
}

/** Values that belong together; the answer holds a list of records under the name. */
export interface ExtractionGroup {
  name: string
  description: string
  fields: ExtractionField[]
}

/** The fields of a form that the assistant looks for in a document. */
export interface ExtractionForm {
  formFieldsData: ExtractionGroup[]
  /** The procedures that the document may belong to. */
  process_list?: { id: string; name: string }[]
  /** The fields that may keep the document itself. */
  file_fields?: { process_id: string; field_key: string; field_name: string }[]
}

export type ExtractedRecord = Record<string, string | number>

export interface ExtractedForm {
  [group: string]: unknown
  _process_detection?: { process_id?: string | number; file_field_key?: string } | null
  /** The document. */
  _uploadedFileInfo?: { file_id: number }
}

/** The records of a group, without null and empty values. */
export function extractedRecords(extractedForm: ExtractedForm, group: string): ExtractedRecord[] {
  const records = extractedForm[group]
  if (!Array.isArray(records)) return []
  return records.map(
    (record) => Object.fromEntries(Object.entries(record ?? {}).filter(([, value]) => value !== null && value !== '')) as ExtractedRecord,
  )
}
