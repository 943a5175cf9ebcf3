import { type AnyHandler, type Call, withMessage } from '../../call.ts'
import { type FieldReaders, readFields, readInteger } from '../../readers.ts'
import { refuse } from '../../refusal.ts'
import type { Table } from '../../storage/db.ts'
import { matterOf, type OpenedMatter, registerMatterRecords } from '../access/door.ts'
import { logMatterActivity } from '../log/log.ts'

interface CaseRecord {
  id: number
  cid: number
  /** The author: helpers may change and delete their own records. */
  user_id?: number
}

interface RecordKind<T extends CaseRecord> {
  records: Table<T>
  /** Name of the kind in messages, and the rights to add, change and delete a record. */
  word: string
  rights: [add: string, edit: string, del: string]
  /** Readers of the form's fields; null if nothing is chosen. Only optional fields need none. */
  fields: FieldReaders<{ [K in keyof T as Exclude<K, keyof CaseRecord>]: T[K] | null }, [Call, OpenedMatter]>
  /** Required fields with their labels. */
  requiredFields: { [K in keyof T]?: string }
  /** As lists and forms take it, with its choices in words. */
  toRow: (record: T) => object
  title: (record: T) => string
  initialValues?: (call: Call) => Partial<T>
}

/** Reads the number of a choice. `names` is an object with the numbers as keys, or an array. */
export const choiceReader =
  (names: object) =>
  (text: string): number | null =>
    text && Object.hasOwn(names, readInteger(text)) ? readInteger(text) : text ? refuse('提交的选项有误') : null

/** Handlers that list, show, add, change and delete the records of one kind, such as hearings, in a case. */
export function caseRecords<T extends CaseRecord>(kind: RecordKind<T>) {
  const { records, word, rights, fields, requiredFields, toRow, title, initialValues } = kind
  const openRecord = registerMatterRecords(records, 1, 'cid')

  /** Reads the fields in the request; others keep their value. */
  function readValues(call: Call, opened: OpenedMatter, isNew: boolean): Partial<T> {
    for (const [name, label] of Object.entries<string | undefined>(requiredFields)) {
      const text = call.data[name]
      if (text === undefined ? isNew : !text.trim()) refuse(`${label}不可为空`)
    }
    return readFields(fields, call.data, call, opened) as Partial<T>
  }

  return {
    list(call: Call) {
      const { matter, rights: matterRights } = matterOf(call, 1)
      const rows = records.all({ cid: matter.id } as Partial<T>, 'ORDER BY id DESC')
      return { data: rows.map((record) => ({ ...toRow(record), is_own: matterRights.mayAsAuthor(record, call.user) })) }
    },
    look(call: Call) {
      const { record, rights: matterRights } = openRecord(call)
      return { ...toRow(record), is_own: matterRights.mayAsAuthor(record, call.user) }
    },
    create(call: Call) {
      if (!call.data.cid) refuse('请选择关联案件')
      const opened = matterOf(call, 1, call.data.cid)
      opened.rights.need(rights[0])
      const record = records.insert({ ...readValues(call, opened, true), ...initialValues?.(call), cid: opened.matter.id } as Partial<T>)
      logMatterActivity(call, opened, `添加了${word}`, title(record))
      return withMessage('保存成功', { id: record.id })
    },
    update(call: Call) {
      const opened = openRecord(call)
      if (!opened.rights.mayAsAuthor(opened.record, call.user)) opened.rights.need(rights[1])
      records.update(opened.record.id, readValues(call, opened, false))
      logMatterActivity(call, opened, `修改了${word}`, title(records.get(opened.record.id)!))
      return withMessage('保存成功')
    },
    remove(call: Call) {
      const opened = openRecord(call)
      if (!opened.rights.mayAsAuthor(opened.record, call.user)) opened.rights.need(rights[2])
      records.remove({ id: opened.record.id } as Partial<T>)
      logMatterActivity(call, opened, `删除了${word}`, title(opened.record))
      return withMessage('删除成功')
    },
  } satisfies Record<string, AnyHandler>
}
