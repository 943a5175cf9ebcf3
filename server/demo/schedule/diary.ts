import { sealTerm } from '../../../src/domain/matters/court/preservations.ts'
import { parties } from '../../matters/caseParts.ts'
import { preservations } from '../../matters/court/preservations.ts'
import { cases } from '../../matters/matters.ts'
import { addItem, items } from '../../schedule/items.ts'
import { drawing } from '../matters/matters.ts'
import type { Firm } from '../people.ts'
import { day } from '../units.ts'
import { courtrooms, inSession, seedHearing } from './hearings.ts'

const DAY = 86_400_000
const errands = ['与当事人沟通案情', '整理证据材料', '检索类似案例', '起草代理意见', '调取工商档案', '核对授权委托书']

/** Adds the first records of each case. Some of the open cases also get a hearing, or the end of a seizure. */
export function seedDiary({ firm }: Firm) {
  const { number, one } = drawing(731)
  for (const found of cases.all()) {
    const { id: cid, user_id, type, g_status, pr_time, process_text, c_amount } = found
    if (items.find({ type: 1, linkid: cid })) continue
    const since = Math.floor((Date.now() - Date.parse(pr_time)) / DAY)
    const htime = `${day(number(0, Math.min(since - 1, 5)) - since)} ${number(10, 17)}:${one(['00', '30'])}`
    addItem({
      org_id: firm.id,
      title: one(errands),
      type: 1,
      linkid: cid,
      huser: user_id,
      htime,
      hstatus: 1,
      time_cost: number(2, 12) * 15,
    })
    if (g_status > 1) continue
    if (type < 3 && process_text !== '执行' && !number(0, 3)) {
      const htime = inSession(`${day(number(13, 90))} ${one(['09:00', '14:00'])}`)
      seedHearing(firm, found, one(courtrooms), { htime, huser: user_id })
    }
    if (type > 2 || number(0, 9)) continue
    const [applicant, respondent] = parties.all({ cid }).map(({ name }) => name)
    const p_type = one([1, 1, 2, 4])
    const cf_date = day(number(0, Math.min(since, 10)) - since)
    preservations.insert({
      cid,
      user_id,
      applicant,
      respondent,
      p_type,
      bq_amount: c_amount,
      status: 2,
      remind_type: 3,
      xf_date: [],
      cf_date,
      ...sealTerm(p_type, cf_date),
    })
  }
}
