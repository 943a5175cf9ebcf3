import { MessageAnswer } from '../call.ts'
import { isRecord } from '../readers.ts'

const ROWS_PER_PIECE = 50
const isLong = (value: unknown): value is unknown[] => Array.isArray(value) && value.length > ROWS_PER_PIECE

/** A long list, also one inside a record, is written piece by piece: one text of a megabyte takes several times as long. */
function toJsonBytes(data: unknown): Buffer {
  const pieces: Buffer[] = []
  if (isLong(data)) {
    for (let at = 0; at < data.length; at += ROWS_PER_PIECE) {
      const rows = JSON.stringify(data.slice(at, at + ROWS_PER_PIECE)).slice(1, -1)
      pieces.push(Buffer.from(`${at ? ',' : '['}${rows}`))
    }
    return Buffer.concat([...pieces, Buffer.from(']')])
  }
  if (!isRecord(data) || !Object.values(data).some(isLong)) return Buffer.from(JSON.stringify(data))
  for (const [name, value] of Object.entries(data))
    if (value !== undefined) pieces.push(Buffer.from(`${pieces.length ? ',' : '{'}${JSON.stringify(name)}:`), toJsonBytes(value))
  return Buffer.concat([...pieces, Buffer.from('}')])
}

/** The JSON text in which the result of a handler is sent. */
export function toEnvelope(result: unknown) {
  const { msg, data } = result instanceof MessageAnswer ? result : { msg: '', data: result ?? null }
  return Buffer.concat([Buffer.from(`{"code":0,"msg":${JSON.stringify(msg)},"data":`), toJsonBytes(data), Buffer.from('}')])
}
