import { mainOrgOf, type Org } from '../organisation/orgs.ts'
import type { User } from '../people/accounts.ts'
import { readList } from '../readers.ts'
import { run } from '../storage/db.ts'
import { type Level, requests, steps } from './requests.ts'
import { rules } from './rules.ts'

/** The level with the successor as approver. A successor who is in it already counts once, so `passLimit` may have to shrink. */
function replaceApprover({ auditors, passLimit }: Level, leavingId: number, successorId: number): Level {
  const approvers = [...new Set(auditors.map((id) => (id === leavingId ? successorId : id)))]
  return { auditors: approvers, passLimit: Math.min(approvers.length, passLimit) }
}

/** Replaces a leaving approver in the rules, in waiting steps and in the levels of open requests. */
export function handOverApprovals(org: Org, { id: leavingId }: User, { id: successorId }: User) {
  const { id: org_id } = mainOrgOf(org)
  for (const rule of rules.all({ org_id })) {
    const process = rule.process.map(({ auditor, passLimit }) => {
      const level = replaceApprover({ auditors: readList(auditor).map(Number), passLimit }, leavingId, successorId)
      return { auditor: level.auditors.join(), passLimit: level.passLimit }
    })
    rules.update(rule.id, { process })
  }
  for (const { id, level, levels } of requests.all({ org_id, status: 1 })) {
    // The open level keeps its size: a successor who is in it already decides both steps.
    const replaceInOpenLevel = (it: Level) => ({ ...it, auditors: it.auditors.map((uid) => (uid === leavingId ? successorId : uid)) })
    requests.update(id, {
      levels: levels.map((it, at) =>
        at < level ? it : at === level ? replaceInOpenLevel(it) : replaceApprover(it, leavingId, successorId),
      ),
    })
  }
  run(
    `UPDATE ${steps.name} SET lawyer_id = ? WHERE lawyer_id = ? AND result = 1 AND request_id IN (SELECT id FROM requests WHERE org_id = ?)`,
    [successorId, leavingId, org_id],
  )
}
