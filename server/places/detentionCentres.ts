import { existsSync, readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import type { DetentionCentre } from '../../src/domain/places/detentionCentres.ts'
import { detentionCentres as examples } from '../demo/detentionCentres.ts'
import { isDemo } from '../demo/isDemo.ts'

const fieldNames = ['name', 'detail_address', 'contact_info', 'province_name', 'city_name'] as const

/** Refuses also what the app could not show, such as a misspelt field or a number that is no text. */
function readCentres(path: string): DetentionCentre[] {
  const entries = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(readFileSync(path)))
  if (!Array.isArray(entries)) throw new Error('it must hold a list')
  for (const [at, entry] of entries.entries()) {
    const wrongField = fieldNames.find((name) => typeof entry?.[name] !== 'string')
    if (wrongField) throw new Error(`entry ${at + 1} needs a text as "${wrongField}"`)
  }
  return entries
}

let centres: DetentionCentre[] = []
/** There is no official directory, so each firm keeps its own in a file beside its data. */
export function openDetentionCentres(data: string) {
  const path = resolve(data, 'detention-centres.json')
  centres = isDemo ? examples : []
  if (!existsSync(path)) return
  try {
    centres = readCentres(path)
  } catch (error) {
    console.error(`The detention centres in ${path} cannot be read: ${(error as Error).message}.`)
  }
}

export const findDetentionCentres = (keyword: string) =>
  centres.filter(({ name, province_name, city_name, detail_address }) =>
    [name, province_name, city_name, detail_address].some((text) => text.includes(keyword)),
  )
