import type { RequestKind } from '../../src/domain/approvals/kinds.ts'
import type { Call } from '../call.ts'
import { mainOrgOf, type Org } from '../organisation/orgs.ts'
import { randomCode } from '../storage/secrets.ts'
import { now } from '../time.ts'
import { attachRequestFiles, ELECTRONIC } from './attachments.ts'
import { type Request, requests } from './requests.ts'
import { readRuleId, rulesOf } from './rules.ts'
import { prepareSignatures } from './signing.ts'

/** Stores a request from a form as a draft, with its rule and files. */
export function createRequest(
  { data, user }: Pick<Call, 'data' | 'user'>,
  kind: RequestKind,
  home: Org,
  record: Partial<Request>,
): Request {
  const request = requests.insert({
    status: 0,
    levels: [],
    level: 0,
    is_lock: 0,
    filing_id: 0,
    linktype: 0,
    linkid: 0,
    latest: 0,
    amount: 0,
    ...record,
    kind,
    code: randomCode(),
    org_id: mainOrgOf(home).id,
    // 0: the organisation has no rules, so its managers decide.
    rule_id: rulesOf(home).length ? readRuleId(home, data.rule_id) : 0,
    add_uid: user.id,
    created_at: now(),
    updated_at: now(),
  })
  for (const file of attachRequestFiles(user, request, data.file_datas)) if (file.qy_type === ELECTRONIC) prepareSignatures(file, home)
  return request
}
