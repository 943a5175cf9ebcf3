import { caseTypes } from '../../src/domain/matters/caseTypes.ts'
import type { Call } from '../call.ts'
import { type Party, parties, partyColumns } from '../matters/caseParts.ts'
import { refreshSearch } from '../matters/forms/matterForms.ts'
import { clients as clientTable, type MatterType, projects } from '../matters/matters.ts'
import { toPartyRow } from '../matters/parties.ts'
import { FILING_OFFSET, removeCharges } from '../money/charges.ts'
import { mainOrgOf, type Org, orgs } from '../organisation/orgs.ts'
import { users } from '../people/accounts.ts'
import { type Condition, defineTable, IN_LIST, queryRow, queryRows, run } from '../storage/db.ts'
import { readSetting, saveSetting } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { registerEffects } from './engine.ts'
import { onRequestRemoval, type Request, requestsOfKind, statusTexts } from './requests.ts'

/** The request to have a case or project accepted by the firm. */
export type Filing = Request
export const filings = requestsOfKind(1)

/** A filing has parties of its own, copied from the matter when it is made. `cid` is the filing's id. */
export const filedParties = defineTable<Party>('filed_parties', partyColumns, ['cid'])
onRequestRemoval(({ id, kind, linktype, linkid }) => {
  if (kind !== 1) return
  filedParties.remove({ cid: id })
  removeCharges(linktype + FILING_OFFSET, id)
  // The case is no longer found by the number of a deleted filing.
  filings.update(id, { firm_anhao: '' })
  refreshSearch(linktype as MatterType, linkid)
})

/** The parties of a matter. A project has only its client. */
export function partiesOfMatter(linktype: number, linkid: number): (Partial<Party> & Pick<Party, 'id' | 'name' | 'type'>)[] {
  if (linktype === 1) return parties.all({ cid: linkid })
  const client = clientTable.get(projects.get(linkid)?.cl_id ?? 0)
  if (!client) return []
  const { id, name, mark, contact: phone, card_num, address, legal_per: legal_man, sex, nation } = client
  return [{ id, name, type: 1, dsr_type: mark === 2 ? 1 : 2, c_type: 0, phone, card_num, address, legal_man, sex, nation }]
}
export function copyParties({ id: cid, linktype, linkid }: Filing) {
  for (const { id: _id, ...party } of partiesOfMatter(linktype, linkid)) filedParties.insert({ ...party, cid })
}

const partiesOf = (filing: Pick<Filing, 'id'>) => filedParties.all({ cid: filing.id })
export const toPartyRows = (filing: Filing) => partiesOf(filing).map(toPartyRow)
const namesOf = (filing: Pick<Filing, 'id'>, type: number) =>
  partiesOf(filing)
    .filter((party) => party.type === type)
    .map(({ name }) => name)
    .join()

export const filingWord: Record<number, string> = { 1: '立案', 2: '立项' }

export const toFilingDetails = ({ form, title, levels: _levels, ...filing }: Filing) => ({
  ...form,
  ...filing,
  case_name: title,
  name: title,
  type_text: filing.linktype === 1 ? (caseTypes[Number(form.type) as 1] ?? '') : (form.type ?? ''),
  c_name: namesOf(filing, 1),
  status_text: statusTexts[filing.status],
  add_uid_text: users.get(filing.add_uid)?.real_name ?? '',
})

const latestFiling = (linktype: MatterType, linkid: number) => (linktype === 3 ? undefined : filings.find({ linktype, linkid, latest: 1 }))
/** The matter's filing as details show it; nothing when there is none. */
export function filingOf(linktype: MatterType, linkid: number) {
  const filing = latestFiling(linktype, linkid)
  return filing && toFilingDetails(filing)
}
/** What cards show of it. */
export function filingStateOf(linktype: MatterType, linkid: number) {
  const filing = latestFiling(linktype, linkid)
  return filing && { firmcase_status: filing.status, firmcase_status_text: statusTexts[filing.status] }
}

/** The filing that a record about money names. A refused one counts as none: its matter can be filed anew. */
export function filingInfo({ linktype, linkid }: Pick<Filing, 'linktype' | 'linkid'>) {
  const filing = filings.find({ linktype, linkid, latest: 1 })
  if (!filing || filing.status === -1) return {}
  const { id, code, status, title: case_name } = filing
  return { firmcase_info: { id, code, status, case_name } }
}

/** The kind of business in the number of a filing. Each kind is numbered separately in each year. */
const businessCode = ({ linktype, form }: Filing) => (linktype === 2 ? '非' : ('民商仲刑行'[Number(form.type) - 1] ?? '民'))
/** The firm's own parts of its numbers, as settings. */
export const numberParts = ['anhao_p', 'anhao_f']
const numberPartKey = (org_id: number, part: string) => `${part} ${org_id}`
export const numberPart = (org_id: number, part: string) => readSetting(numberPartKey(org_id, part)) ?? ''
export const saveNumberPart = (org_id: number, part: string, text: string) =>
  saveSetting(numberPartKey(org_id, part), text.trim().slice(0, 20))

function nextNumber(filing: Filing): string {
  const { org_id } = filing
  const kind = `律（${businessCode(filing)}）字第（`
  const year = `（${now().slice(0, 4)}）`
  const { highest } = queryRow<{ highest: number | null }>(
    `SELECT max(CAST(substr(firm_anhao, instr(firm_anhao, ?) + length(?)) AS INTEGER)) AS highest FROM requests
     WHERE org_id = ? AND kind = 1 AND firm_anhao LIKE ? || '%' AND instr(firm_anhao, ?) > 0`,
    [kind, kind, org_id, year, kind],
  )!
  // The last number is also kept as a setting, so that the number of a deleted filing is not used again.
  const lastNumberKey = `filing number ${org_id} ${year}${kind}`
  const number = String(Math.max(highest ?? 0, Number(readSetting(lastNumberKey) ?? 0)) + 1)
  saveSetting(lastNumberKey, number)
  const parts = numberParts.map((part) => numberPart(org_id, part)).join('')
  return `${year}${parts}${kind}${number.padStart(4, '0')}）号`
}

registerEffects(1, {
  onPass(filing) {
    filings.update(filing.id, { firm_anhao: nextNumber(filing), la_time: now().slice(0, 10) })
    refreshSearch(filing.linktype as MatterType, filing.linkid)
  },
})

/** Clears `latest` of the matter's filings before a new filing is stored. */
export function clearLatestFiling(linktype: number, linkid: number) {
  run('UPDATE requests SET latest = 0 WHERE linktype = ? AND linkid = ? AND kind = 1', [linktype, linkid])
}

interface Conflict {
  id: number
  name: string
  type: number
}
/** Tests whether a text contains one of these words. Looking up its parts in a set stays fast with many words. */
function createWordMatcher(words: string[]) {
  const wordSet = new Set(words)
  const firstLetters = new Set(words.map((word) => word.charCodeAt(0)))
  const lengths = [...new Set(words.map(({ length }) => length))]
  return (text: string) => {
    for (let at = 0; at < text.length; at++)
      if (firstLetters.has(text.charCodeAt(at)) && lengths.some((length) => wordSet.has(text.slice(at, at + length)))) return true
    return false
  }
}

const MAX_CONFLICTS = 500
/** The parties of filings under review or passed whose names contain one of these. */
export function findConflicts(names: string[], org: Org): Conflict[] {
  const searchedNames = names.map((name) => name.trim()).filter(Boolean)
  if (!searchedNames.length) return []
  const hasSearchedName = createWordMatcher(searchedNames)
  const { allNames } = queryRow<{ allNames: string }>(`SELECT json_group_array(name) AS allNames FROM filed_parties WHERE name > ''`)!
  const matchingNames = new Set((JSON.parse(allNames) as string[]).filter(hasSearchedName))
  // CROSS JOIN begins with these parties: joining all of them with their filings takes several times as long.
  return queryRows<Conflict>(
    `SELECT r.id, p.name, p.type FROM filed_parties p CROSS JOIN requests r ON r.id = p.cid
     WHERE p.name ${IN_LIST} AND r.org_id = ? AND r.kind = 1 AND r.status IN (1, 2) ORDER BY r.id DESC, p.id LIMIT ${MAX_CONFLICTS}`,
    [JSON.stringify([...matchingNames]), mainOrgOf(org).id],
  )
}

/** The filings behind the conflicts, as the search shows them. */
export const conflictingFilings = (names: string[], org: Org) =>
  [...new Set(findConflicts(names, org).map(({ id }) => id))].slice(0, 100).map((id) => {
    const filing = filings.get(id)!
    const { code, case_name, status_text, firm_anhao, la_time, wa_time, c_name, ...form } = toFilingDetails(filing)
    return {
      code,
      case_name,
      status_text,
      firm_anhao,
      c_name,
      la_time,
      d_name: namesOf(filing, 2),
      belongs_team: orgs.get(filing.org_id)?.name ?? '',
      host: (form as { host?: string }).host ?? '',
      created_at: wa_time,
    }
  })

export const withParty = (name: string): Condition => ({
  text: 'id IN (SELECT cid FROM filed_parties WHERE instr(name, ?) > 0)',
  values: [name.trim()],
})

/** Whether a request names anything besides the filing: a form that was saved as it was must not begin the review anew. */
export const hasChanges = ({ seen_status: _seen, link_type: _type, link_id: _id, link_code: _code, ...fields }: Call['data']) =>
  Object.keys(fields).length > 0
