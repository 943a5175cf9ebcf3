import { type Call, withMessage } from '../call.ts'
import { readPartyFields } from '../matters/parties.ts'
import { readInteger } from '../readers.ts'
import { refuse } from '../refusal.ts'
import { finishRequestChange } from './engine.ts'
import { type Filing, filedParties, hasChanges } from './filings.ts'
import { needEditable, requestOf } from './requests.ts'

/** Handlers for the parties of a filing. They are copies: the matter's parties do not change. */
export const filedPartyHandlers = {
  edit: (call: Call) => partyOf(call, 'view').party,
  save: {
    create(call: Call) {
      const filing = editableFiling(call, readInteger(call.data.cid))
      const { id } = filedParties.insert({ ...readPartyFields(call.data), cid: filing.id })
      finishRequestChange(call, filing)
      return withMessage('保存成功', { id })
    },
    update(call: Call) {
      const { party, filing } = partyOf(call, 'edit')
      filedParties.update(party.id, readPartyFields(call.data, party))
      if (hasChanges(call.data)) finishRequestChange(call, filing)
      return withMessage('保存成功', { id: party.id })
    },
  },
  deleted(call: Call) {
    const { party, filing } = partyOf(call, 'edit')
    filedParties.remove({ id: party.id })
    finishRequestChange(call, filing)
    return withMessage('删除成功')
  },
}
function editableFiling(call: Call, id: number): Filing {
  const filing = requestOf(call, 1, id)
  needEditable(call, filing)
  return filing
}
function partyOf(call: Call, purpose: 'view' | 'edit') {
  const party = filedParties.get(call.id) ?? refuse('当事人不存在')
  const filing = purpose === 'edit' ? editableFiling(call, party.cid) : requestOf(call, 1, party.cid)
  return { party, filing }
}
