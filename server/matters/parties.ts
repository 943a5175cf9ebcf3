import { roleName, type StoredParty } from '../../src/domain/matters/parties.ts'
import { type Call, withMessage } from '../call.ts'
import { type FieldReaders, type FormFields, readFields, readInteger, readSex, readText } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { matterOf, type OpenedMatter, registerMatterRecords } from './access/door.ts'
import { type Party, parties } from './caseParts.ts'
import { touchMatter } from './forms/matterForms.ts'
import { logMatterActivity } from './log/log.ts'

export const toPartyRow = (party: Party): StoredParty => ({ ...party, c_type_text: roleName(party.c_type) })
export const partiesOf = (cid: number) => parties.all({ cid }).map(toPartyRow)

// The tens digit of `c_type` is the side: 1 claimant, 2 respondent.
const onSide = (side: number) => (party: Pick<FormFields, 'c_type'>) => Math.floor(Number(party.c_type) / 10) % 10 === side

const UNNAMED_CASE = '未命名案件'
/** Default name of a case, from the first party on each side. */
export function defaultCaseName(caseParties: { name?: string; c_type?: string | number }[]): string {
  const nameCandidates = caseParties.map(({ name, c_type }) => ({ name, c_type: String(c_type ?? '') }))
  const claimant = nameCandidates.find(onSide(1))
  const respondent = nameCandidates.find(onSide(2))
  return [claimant?.name, respondent?.name].filter(Boolean).join(' Vs ').slice(0, 200) || UNNAMED_CASE
}

const readers: FieldReaders<Omit<Party, 'id' | 'cid'>, [isUnit: boolean]> = {
  name: (text, isUnit) => text.trim() || refuse(`${isUnit ? '单位名称' : '姓名'}不可为空`),
  nation: readText,
  phone: readText,
  card_num: readText,
  address: readText,
  legal_man: readText,
  mark: readText,
  dsr_type: (text) => readInteger(text, { from: 1, to: 2 }) as 1 | 2,
  type: (text) => readInteger(text, { from: 1, to: 2 }) as 1 | 2,
  sex: readSex,
  c_type: (text) => readInteger(text) || refuse('属性不可为空'),
}
const newPartyDefaults = { name: '', c_type: '', dsr_type: '1', type: '1' }
/** Reads the party's fields in a request; others are left out. A new party needs a name and a role. */
export const readPartyFields = (data: FormFields, previousParty?: Party) =>
  readFields(readers, previousParty ? data : { ...newPartyDefaults, ...data }, Number(data.dsr_type ?? previousParty?.dsr_type) === 2)

/** Logs the change. The answer has `case_name` if the parties now suggest another name for the case. */
function finishChange(call: Call, opened: OpenedMatter<1>, action: string, party: Party) {
  const { matter } = opened
  logMatterActivity(call, opened, action, party.name)
  touchMatter(1, matter.id)
  const case_name = defaultCaseName(parties.all({ cid: matter.id }))
  const isNewName = case_name !== matter.case_name && case_name !== UNNAMED_CASE
  return withMessage('保存成功', { id: party.id, ...(isNewName && { case_name }) })
}

export function createParty(call: Call) {
  const opened = matterOf(call, 1)
  opened.rights.need('addPrivyc')
  return finishChange(call, opened, '添加了当事人', parties.insert({ ...readPartyFields(call.data), cid: opened.matter.id }))
}

export const partyOf = registerMatterRecords(parties, 1, 'cid') as (call: Call) => OpenedMatter<1> & { record: Party }

export function changeParty(call: Call) {
  const { record, ...opened } = partyOf(call)
  opened.rights.need('editPrivyc')
  parties.update(record.id, readPartyFields(call.data, record))
  return finishChange(call, opened, '修改了当事人', parties.get(record.id)!)
}

export function removeParty(call: Call) {
  const { record, ...opened } = partyOf(call)
  opened.rights.need('delPrivyc')
  parties.remove({ id: record.id })
  finishChange(call, opened, '删除了当事人', record)
}
