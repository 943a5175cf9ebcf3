import type { Call } from '../call.ts'
import { run } from '../db.ts'
import { now, users } from '../people/accounts.ts'
import { definitionsFor } from './customFields.ts'
import { type MatterType, matterTables, workers } from './matters.ts'

/** Who works on the matter, as the app names them: a list of roles, each with its users. */
export function keepStaff(type: MatterType, matter_id: number, text: string | undefined) {
  const roles: { role_id: number; uid: (number | string)[] }[] = JSON.parse(text || '[]')
  workers.remove({ type, matter_id })
  for (const { role_id, uid } of roles) {
    for (const user_id of new Set(uid.map(Number))) if (users.get(user_id)) workers.insert({ type, matter_id, user_id, role_id })
  }
}

/** The values of the organisation's own fields; others are passed over. */
export function customValues(type: MatterType, { org }: Call, text: string | undefined): Record<string, string> {
  const given: Record<string, unknown> = JSON.parse(text || '{}')
  return Object.fromEntries(definitionsFor(type, org).flatMap(({ id }) => (given[id] === undefined ? [] : [[id, String(given[id] ?? '')]])))
}

/** Keeps the words by which a matter is found in step with what they come from. */
export function refreshSearch(type: MatterType, id: number) {
  const sources = {
    1: "UPDATE cases SET search = case_name || ' ' || coalesce(anhao, '') || ' ' || coalesce((SELECT group_concat(name, ' ') FROM parties WHERE cid = cases.id), '') WHERE id = ?",
    2: "UPDATE projects SET search = pr_name || ' ' || pr_code WHERE id = ?",
    3: "UPDATE clients SET search = name || ' ' || code || ' ' || coalesce(contact, '') WHERE id = ?",
  }
  run(sources[type], [id])
}

export function touch(type: MatterType, id: number) {
  matterTables[type].update(id, { updated_at: now() })
  refreshSearch(type, id)
}
