import { case1 } from '../../src/api/groups/case1.ts'
import { now } from '../accounts.ts'
import { answers } from '../call.ts'
import { caseFigures } from '../figures.ts'
import { matterLabel, mattersOf } from '../matters.ts'
import { trials } from './trial.ts'

export default answers(case1, {
  caseSummary({ data, user, org, rights }) {
    const own = new Set(mattersOf(1, user, org, data.type === '2' && rights.may('viewOrgData')))
    const coming = trials
      .all({}, 'ORDER BY start_time')
      .filter(({ cid, start_time }) => own.has(cid) && start_time >= now().slice(0, 16))
      .map(({ id, cid, start_time }) => {
        const { name, code } = matterLabel(1, cid) ?? {}
        return { id: cid, trial_id: id, case_code: code, case_name: name, trial_time: start_time }
      })
    return { recent_kt: coming }
  },
  caseAnalytics: caseFigures,
})
