import type { Call } from '../call.ts'
import { matterOf, type OpenedMatter } from '../matters/access/door.ts'
import { redactForClients } from '../matters/access/redactForClients.ts'
import { logMatterActivity } from '../matters/log/log.ts'
import { type Case, cases, type Matter, projects } from '../matters/matters.ts'
import { chargesOf, FILING_OFFSET } from '../money/charges.ts'
import { yuan } from '../money/money.ts'
import { readFen, readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { finishRequestChange } from './engine.ts'
import { filings, hasChanges } from './filings.ts'
import { needEditable, requestOf } from './requests.ts'

/** 0 is shown as empty: no fee has been agreed. */
const toFeeText = (fen: number | null) => (fen ? yuan(fen) : '')

export const feeFields = ({ fee_subject, charge_desc, fee_mark, w_fee }: Matter, c_amount: number) => ({
  fee_subject: fee_subject ?? '',
  charge_desc: charge_desc ?? '',
  fee_mark: fee_mark ?? '',
  c_amount: toFeeText(c_amount),
  w_fee: toFeeText(w_fee),
})

/** Only cases and projects are charged for and filed. */
export function caseOrProjectOf(call: Call): OpenedMatter<1 | 2> {
  const opened = matterOf(call)
  return opened.type === 3 ? refuse('案件或项目不存在') : (opened as OpenedMatter<1 | 2>)
}

/** The fees of a filing stay as they were typed, as long as they are amounts. */
export const checkFees = ({ c_amount, contract_amount }: Call['data']) => [c_amount, contract_amount].forEach(readFen)

/** A matter or a filing with its fees, and the function that stores them. */
interface FeeRecord {
  linkType: number
  id: number
  entries: object[]
  record: object
  save(data: Record<string, string>): void
}

function feesOfFiling(call: Call, linkType: number): FeeRecord {
  const filing = requestOf(call, 1, call.data.link_code || call.data.link_id || '')
  const { id, code, linktype, form } = filing
  if (linktype !== linkType - FILING_OFFSET) refuse('申请不存在或无权限查看')
  return {
    linkType,
    id,
    entries: chargesOf(linkType, id),
    record: { ...form, id, code },
    save(data) {
      needEditable(call, filing)
      checkFees(data)
      const fieldNames = ['c_amount', 'fee_subject', 'contract_amount', 'charge_desc', 'fee_mark'].filter(
        (name) => data[name] !== undefined,
      )
      filings.update(id, { form: { ...form, ...Object.fromEntries(fieldNames.map((name) => [name, data[name]!])) } })
      if (hasChanges(data)) finishRequestChange(call, filing)
    },
  }
}

function feesOfMatter(call: Call): FeeRecord {
  const opened = caseOrProjectOf(call)
  const { type, matter, rights } = opened
  return {
    linkType: type,
    id: matter.id,
    entries: chargesOf(type, matter.id),
    record: redactForClients(rights, 'fees', { id: matter.id, ...feeFields(matter, (matter as Case).c_amount) }),
    save({ c_amount, w_fee, fee_subject, charge_desc, fee_mark }) {
      rights.need(type === 1 ? 'editCaseBasic' : 'editProjectBasic')
      const table = type === 1 ? cases : projects
      const amounts = {
        ...(c_amount !== undefined && { c_amount: readFen(c_amount) }),
        ...(w_fee !== undefined && { w_fee: readFen(w_fee) }),
      }
      table.update(matter.id, { ...amounts, fee_subject, charge_desc, fee_mark })
      logMatterActivity(call, opened, '修改了收费信息')
    },
  }
}

/** The matter or filing to which the fees in the request belong. */
export function feesOf(call: Call): FeeRecord {
  const linkType = readInteger(call.data.link_type)
  return linkType > FILING_OFFSET ? feesOfFiling(call, linkType) : feesOfMatter(call)
}
