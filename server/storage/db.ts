import { accessSync, constants, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'libsql'
import { MAX_NAME_LENGTH } from '../readers.ts'
import { refuse } from '../refusal.ts'

export type Value = string | number | null
type Row = Record<string, unknown>

interface Column {
  name: string
  type: string
  json: boolean
}
interface Definition {
  name: string
  columns: Column[]
  indexes: string[]
}

let database: Database.Database | undefined
const definitions: Definition[] = []

function openedDatabase(): Database.Database {
  if (!database) throw new Error('The database is not open.')
  return database
}

/** Half an emoji, as a text that was cut within it has, would end the process when SQL reads it from the JSON: "�" replaces it. */
const toJson = (value: unknown) =>
  JSON.stringify(value, (_, part: unknown) => (typeof part === 'string' ? Buffer.from(part).toString() : part))

/** Binding a boolean would end the process: it becomes 0 or 1. `undefined` becomes null. */
const toBindable = (value: unknown): Value => (typeof value === 'boolean' ? Number(value) : ((value ?? null) as Value))

const MAX_STATEMENTS = 500
const statements = new Map<string, Database.Statement>()
/** Statements are kept in the order of their last use; beyond the limit the oldest is dropped. */
function prepareStatement(text: string): Database.Statement {
  const statement = statements.get(text) ?? openedDatabase().prepare(text)
  statements.delete(text)
  statements.set(text, statement)
  if (statements.size > MAX_STATEMENTS) statements.delete(statements.keys().next().value!)
  return statement
}

/** Rows of an SQL query. Values are always parameters, never part of `text`. */
export function queryRows<T>(text: string, values: unknown[] = []): T[] {
  return prepareStatement(text).all(values.map(toBindable)) as T[]
}
export const queryRow = <T>(text: string, values: unknown[] = []): T | undefined => queryRows<T>(text, values)[0]
/** These columns of a query with many rows. Read as one JSON text, they take half the time. */
export function queryLongList<T>(columns: readonly (keyof T & string)[], text: string, values: unknown[]): T[] {
  const { list } = queryRow<{ list: string }>(`SELECT json_group_array(json_array(${columns})) AS list FROM (${text})`, values)!
  return (JSON.parse(list) as Value[][]).map((values) => {
    const record: Row = {}
    for (let at = 0; at < columns.length; at++) record[columns[at]!] = values[at]
    return record as T
  })
}
export const run = (text: string, values: unknown[] = []) => prepareStatement(text).run(values.map(toBindable))

/** Part of a query with its values. */
export interface Condition {
  text: string
  values: unknown[]
}

const joinConditions = (word: string, parts: (Condition | undefined)[]): Condition => {
  const conditions = parts.filter((part) => part !== undefined)
  // The outer brackets keep a NOT or AND in front of the text valid for all of it.
  const text = conditions.map(({ text }) => `(${text})`).join(` ${word} `) || '1'
  return { text: `(${text})`, values: conditions.flatMap(({ values }) => values) }
}
/** Joins conditions with AND. Those that are undefined are left out. */
export const allOf = (...parts: (Condition | undefined)[]) => joinConditions('AND', parts)
export const oneOf = (...parts: Condition[]) => joinConditions('OR', parts)

/** For a list as one JSON parameter: the text of the query is the same for any length of the list. */
export const IN_LIST = 'IN (SELECT value FROM json_each(?))'
/** Rows of these organisations; an empty list matches none. */
export const inOrgs = (places: number[]): Condition => ({ text: `org_id ${IN_LIST}`, values: [JSON.stringify(places)] })

/** A pattern for `LIKE ? ESCAPE '\'`. "%" and "_" are taken literally. A bracket or colon matches any letter, so that both widths are found. */
export function likePattern(words: string): string {
  // A long pattern is slow: each letter may need another pass over every text.
  if (words.length > MAX_NAME_LENGTH) refuse(`搜索内容不能超过${MAX_NAME_LENGTH}个字`)
  const pattern = words.trim().replace(/[\\%_]/g, '\\$&')
  const widthlessPattern = pattern.replace(/[()（）:：]/g, '_')
  // Brackets and colons alone would match every text.
  return `%${/[^_]/.test(widthlessPattern) ? widthlessPattern : pattern}%`
}

let afterCommitCallbacks: (() => void)[] = []
/** Runs `callback` after the commit, or never: for effects that no rollback undoes (a notice, a deleted file). */
export function afterCommit(callback: () => void) {
  if (openedDatabase().inTransaction) afterCommitCallbacks.push(callback)
  else callback()
}

/** Errors of the database and of the file system. */
const isDiskFull = (error: unknown) => ['SQLITE_FULL', 'ENOSPC'].includes((error as { code?: string }).code ?? '')

/** Runs `work` as one transaction: everything is written, or nothing. On a full disk the user is told so. */
export function runInTransaction<T>(work: () => T): T {
  if (openedDatabase().inTransaction) return work()
  afterCommitCallbacks = []
  openedDatabase().exec('BEGIN IMMEDIATE')
  let result: T
  try {
    result = work()
    openedDatabase().exec('COMMIT')
  } catch (error) {
    // On a full disk SQLite has already rolled back by itself.
    if (openedDatabase().inTransaction) openedDatabase().exec('ROLLBACK')
    if (!isDiskFull(error)) throw error
    console.error(String(error))
    refuse('服务器存储空间不足')
  }
  for (const callback of afterCommitCallbacks) {
    // The data is committed: an error in `callback` must not turn the answer into a failure.
    try {
      callback()
    } catch (error) {
      console.error(error)
    }
  }
  return result
}

/** Opens the database in this folder and adds the tables and columns that are missing. */
export function openDatabase(folder: string) {
  mkdirSync(folder, { recursive: true })
  closeDatabase()
  const path = join(folder, 'morvane.db')
  database = new Database(path)
  // A file of another user opens, too, but then nobody can sign in.
  accessSync(path, constants.W_OK)
  // A save waits while another program, such as a second server, writes into the same database.
  database.exec('PRAGMA busy_timeout = 5000')
  database.exec('PRAGMA journal_mode = WAL')
  // Every commit is on the disk before its request is answered.
  database.exec('PRAGMA synchronous = FULL')
  // A cache of 64 MB: sums over tens of thousands of records are read from memory.
  database.exec('PRAGMA cache_size = -65536')
  runInTransaction(() => definitions.forEach(createTable))
}

function createTable({ name, columns, indexes }: Definition) {
  // AUTOINCREMENT never reuses the id of a deleted record: a reference that is left must not find a new record.
  run(`CREATE TABLE IF NOT EXISTS ${name} (id INTEGER PRIMARY KEY AUTOINCREMENT)`)
  const existingColumns = new Set(queryRows<{ name: string }>(`PRAGMA table_info(${name})`).map((column) => column.name))
  for (const column of columns) if (!existingColumns.has(column.name)) run(`ALTER TABLE ${name} ADD COLUMN ${column.name} ${column.type}`)
  const labels = indexes.map((index) => `${name}_${index.replace('unique ', '').replace(/\W+/g, '_')}`)
  // An index that an earlier version has left would cost time at every change, and may be chosen in place of a better one.
  for (const { name: label } of queryRows<{ name: string }>(`PRAGMA index_list(${name})`))
    if (!labels.includes(label)) run(`DROP INDEX ${label}`)
  for (const [at, index] of indexes.entries()) {
    const unique = index.startsWith('unique ')
    run(`CREATE ${unique ? 'UNIQUE ' : ''}INDEX IF NOT EXISTS ${labels[at]} ON ${name} (${index.replace('unique ', '')})`)
  }
}

/** Moves recent changes from the write-ahead log into the database. The log then reuses its space: deleting works on a full disk. */
export const mergeWriteAheadLog = () => openedDatabase().exec('PRAGMA wal_checkpoint(PASSIVE)')

export function closeDatabase() {
  if (!database) return
  // Moves the whole log into the database file.
  openedDatabase().exec('PRAGMA wal_checkpoint(TRUNCATE)')
  statements.clear()
  database.close()
  database = undefined
}

export interface Table<T extends { id: number }> {
  name: string
  insert(record: Partial<Omit<T, 'id'>>): T
  get(id: number | string): T | undefined
  /** Records with these values, the oldest first; `suffix` goes on behind the conditions: "ORDER BY …", "LIMIT …". */
  all(where?: Partial<T>, suffix?: string): T[]
  find(where: Partial<T>): T | undefined
  /** Records that the rest of a query, `text`, selects behind WHERE. */
  where(text: string, values: unknown[]): T[]
  /** Writes the known columns of the record; others are passed over. */
  update(id: number | string, changes: Partial<T>): void
  remove(where: Partial<T>): number
  /** Turns a row of a plain query into a record. */
  toRecord(row: Row): T
}

/**
 * Defines a table: `text`, `integer`, `real`, or `json` for lists and records inside. `indexes` hold column lists,
 * `unique ` in front where it applies. Records may come from outside: only known columns are ever written.
 */
export function defineTable<T extends { id: number }>(
  name: string,
  columns: Record<Exclude<keyof T & string, 'id'>, 'text' | 'integer' | 'real' | 'json'>,
  indexes: string[] = [],
): Table<T> {
  const columnDefinitions = Object.entries<string>(columns).map(([name, type]) => ({
    name,
    type: type === 'json' ? 'text' : type,
    json: type === 'json',
  }))
  const jsonColumns = columnDefinitions.flatMap((column) => (column.json ? column.name : []))
  definitions.push({ name, columns: columnDefinitions, indexes })

  const toColumnValues = (record: Row) =>
    columnDefinitions
      .filter((column) => record[column.name] !== undefined)
      .map((column) => ({
        name: column.name,
        value: column.json && record[column.name] !== null ? toJson(record[column.name]) : record[column.name],
      }))
  const toRecord = (row: Row): T => {
    for (const name of jsonColumns) if (typeof row[name] === 'string') row[name] = JSON.parse(row[name])
    return row as T
  }
  const toCondition = (where: Row) => {
    const names = Object.keys(where)
    for (const key of names)
      if (key !== 'id' && !columnDefinitions.some((column) => column.name === key)) throw new Error(`${name} has no ${key}`)
    // `undefined` matches no row; leaving the condition out would match all.
    const text = names.map((key) => (where[key] === undefined ? '0 IS ?' : `${key} IS ?`)).join(' AND ') || '1'
    return { text, values: names.map((key) => where[key]) }
  }

  const where = (text: string, values: unknown[]) => queryRows<Row>(`SELECT * FROM ${name} WHERE ${text}`, values).map(toRecord)
  const all = (fields: Partial<T> = {}, suffix = 'ORDER BY id') => {
    const { text, values } = toCondition(fields)
    return where(`${text} ${suffix}`, values)
  }
  const find = (where: Partial<T>) => all(where, 'ORDER BY id LIMIT 1')[0]
  const get = (id: number | string) => find({ id: Number(id) } as Partial<T>)

  return {
    name,
    where,
    all,
    find,
    get,
    toRecord,
    insert(record) {
      const entries = toColumnValues(record)
      const names = entries.map((entry) => entry.name)
      const text = names.length
        ? `INSERT INTO ${name} (${names.join()}) VALUES (${names.map(() => '?').join()})`
        : `INSERT INTO ${name} DEFAULT VALUES`
      const { lastInsertRowid } = run(
        text,
        entries.map(({ value }) => value),
      )
      return get(Number(lastInsertRowid))!
    },
    update(id, changes) {
      const entries = toColumnValues(changes)
      if (!entries.length) return
      run(`UPDATE ${name} SET ${entries.map((entry) => `${entry.name} = ?`).join()} WHERE id = ?`, [
        ...entries.map(({ value }) => value),
        Number(id),
      ])
    },
    remove(where) {
      const { text, values } = toCondition(where)
      return run(`DELETE FROM ${name} WHERE ${text}`, values).changes
    },
  }
}
