import { roleName, type StoredParty } from '../../src/domain/matters/parties.ts'
import { type Call, withMessage } from '../call.ts'
import { type FieldReaders, type FormFields, readFields, readInteger, readSex, readText } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { matterOf, type OpenedMatter, registerMatterRecords } from './access/door.ts'
import { type Party, parties } from './caseParts.ts'
import { touch } from './forms/matterForms.ts'
import { logMatterActivity } from './log/log.ts'

export const shownParty = (party: Party): StoredParty => ({ ...party, c_type_text: roleName(party.c_type) })
export const partiesOf = (cid: number) => parties.all({ cid }).map(shownParty)

// The tens digit of `c_type` is the side: 1 claimant, 2 respondent.
const onSide = (side: number) => (party: Pick<FormFields, 'c_type'>) => Math.floor(Number(party.c_type) / 10) % 10 === side

/** Default name of a case, from the first party on each side. */
export function nameAfter(given: { name?: string; c_type?: string | number }[]): string {
  const sided = given.map(({ name, c_type }) => ({ name, c_type: String(c_type ?? '') }))
  const claimant = sided.find(onSide(1))
  const other = sided.find(onSide(2))
  return [claimant?.name, other?.name].filter(Boolean).join(' Vs ').slice(0, 200) || '未命名案件'
}

const readers: FieldReaders<Party, [isUnit: boolean]> = {
  name: (given, isUnit) => given.trim() || refuse(`${isUnit ? '单位名称' : '姓名'}不可为空`),
  nation: readText,
  phone: readText,
  card_num: readText,
  address: readText,
  legal_man: readText,
  mark: readText,
  dsr_type: (given) => readInteger(given, { from: 1, to: 2 }) as 1 | 2,
  type: (given) => readInteger(given, { from: 1, to: 2 }) as 1 | 2,
  sex: readSex,
  c_type: (given) => readInteger(given) || refuse('属性不可为空'),
}
const blank = { name: '', c_type: '', dsr_type: '1', type: '1' }
/** Reads the party's fields in a request; others are left out. A new party needs a name and a role. */
export const fieldsOf = (data: FormFields, former?: Party) =>
  readFields(readers, former ? data : { ...blank, ...data }, Number(data.dsr_type ?? former?.dsr_type) === 2)

/** Logs the change. The answer has `case_name` if the parties now suggest another name for the case. */
function changed(call: Call, opened: OpenedMatter<1>, deed: string, party: Party) {
  const { matter } = opened
  logMatterActivity(call, opened, deed, party.name)
  touch(1, matter.id)
  const case_name = nameAfter(parties.all({ cid: matter.id }))
  return withMessage('保存成功', { id: party.id, ...(case_name !== matter.case_name && { case_name }) })
}

export function newParty(call: Call) {
  const opened = matterOf(call, 1)
  opened.rights.need('addPrivyc')
  return changed(call, opened, '添加了当事人', parties.insert({ ...fieldsOf(call.data), cid: opened.matter.id }))
}

export const partyOf = registerMatterRecords(parties, 1, 'cid') as (call: Call) => OpenedMatter<1> & { record: Party }

export function changeParty(call: Call) {
  const { record, ...opened } = partyOf(call)
  opened.rights.need('editPrivyc')
  parties.update(record.id, fieldsOf(call.data, record))
  return changed(call, opened, '修改了当事人', parties.get(record.id)!)
}

export function removeParty(call: Call) {
  const { record, ...opened } = partyOf(call)
  opened.rights.need('delPrivyc')
  parties.remove({ id: record.id })
  changed(call, opened, '删除了当事人', record)
}
