import { sealTerm } from '../../../src/domain/matters/court/preservations.ts'
import { parties } from '../../matters/caseParts.ts'
import { preservations } from '../../matters/court/preservations.ts'
import { cases } from '../../matters/matters.ts'
import { addItem, items } from '../../schedule/items.ts'
import { createRandom } from '../matters/matters.ts'
import type { DemoFirm } from '../people.ts'
import { dayFromToday } from '../units.ts'
import { courtrooms, moveToWorkday, seedHearing } from './hearings.ts'

const DAY = 86_400_000
const errands = ['与当事人沟通案情', '整理证据材料', '检索类似案例', '起草代理意见', '调取工商档案', '核对授权委托书']

/** Adds the first records of each case. Some of the open cases also get a hearing, or the end of a seizure. */
export function seedDiary({ firm }: DemoFirm) {
  const { randomInteger, pickOne } = createRandom(731)
  for (const matter of cases.all()) {
    const { id: cid, user_id, type, g_status, pr_time, process_text, c_amount } = matter
    if (items.find({ type: 1, linkid: cid })) continue
    const ageInDays = Math.floor((Date.now() - Date.parse(pr_time)) / DAY)
    const htime = `${dayFromToday(randomInteger(0, Math.min(ageInDays - 1, 5)) - ageInDays)} ${randomInteger(10, 17)}:${pickOne(['00', '30'])}`
    addItem({
      org_id: firm.id,
      title: pickOne(errands),
      type: 1,
      linkid: cid,
      huser: user_id,
      htime,
      hstatus: 1,
      time_cost: randomInteger(2, 12) * 15,
    })
    if (g_status > 1) continue
    if (type < 3 && process_text !== '执行' && !randomInteger(0, 3)) {
      const htime = moveToWorkday(`${dayFromToday(randomInteger(13, 90))} ${pickOne(['09:00', '14:00'])}`)
      seedHearing(firm, matter, pickOne(courtrooms), { htime, huser: user_id })
    }
    if (type > 2 || randomInteger(0, 9)) continue
    const [applicant, respondent] = parties.all({ cid }).map(({ name }) => name)
    const p_type = pickOne([1, 1, 2, 4])
    const cf_date = dayFromToday(randomInteger(0, Math.min(ageInDays, 10)) - ageInDays)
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
