import { itemColours } from '../../../src/domain/schedule/colours.ts'
import { weekdays } from '../../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../../src/domain/time/days.ts'
import { cases } from '../../matters/matters.ts'
import { users } from '../../people/accounts.ts'
import { addItem, dayOf, type ScheduleItem, shiftTime } from '../../schedule/items.ts'
import { now } from '../../time.ts'
import { createRandom } from '../matters/matters.ts'
import type { DemoFirm } from '../people.ts'
import { dayFromToday } from '../units.ts'
import {
  addHours,
  busyIdsBetween,
  casesAwaitingHearing,
  courtrooms,
  isDayOff,
  moveToWorkday,
  seedHearing,
  weekdayHolidaysFrom,
} from './hearings.ts'

/** The daily work of each colleague. */
const dailyWork: Record<string, string[]> = {
  陈立: ['与委托人电话沟通', '审定代理词', '约见新客户', '指导案件质证', '审阅重大合同', '拜访顾问单位'],
  周敏: ['起草上诉状', '与承办法官沟通', '整理证据目录', '准备庭审提纲', '调解方案测算', '审阅鉴定意见'],
  沈一帆: ['法院阅卷', '检索类案', '会见当事人', '起草答辩状', '调取工商档案', '立案材料送交'],
  陆青: ['审阅采购合同', '股东会决议起草', '合规培训备课', '尽调清单核对', '参加客户例会', '劳动合同修订'],
  何晓雨: ['扫描归档案卷', '预约会见', '打印庭审材料', '寄送律师函', '登记收文', '更新案件进度'],
  钱芸: ['核对到账款项', '开具发票', '报销单审核', '整理合同台账', '银行对账', '准备月度报表'],
}
/** Work that belongs to no case, or that fits only some stages of one. */
const workWithoutCase = ['约见新客户', '审阅重大合同', '拜访顾问单位', '起草上诉状', '准备庭审提纲', '起草答辩状', ...dailyWork.陆青!]
const slots = ['09:30', '10:30', '13:30', '14:30', '15:30', '16:30']

const weeklyRule = (...days: number[]) => JSON.stringify({ freq: 'WEEKLY', interval: 1, byDay: days.map((at) => weekdays[at]).join() })
const monthlyRule = (date: number) => JSON.stringify({ freq: 'MONTHLY', interval: 1, byMonthDay: String(date) })
const colourAt = (at: number) => JSON.stringify(itemColours[at])

/** Seven weeks around today for the firm's six people: their work, hearings, journeys, meetings and what has no day yet. */
export function seedWeeks({ firm, team, people }: DemoFirm) {
  const { randomInteger, pickOne } = createRandom(614)
  const monday = addDays(dayFromToday(0), -((new Date(dayFromToday(0)).getUTCDay() + 6) % 7))
  const timeOn = (week: number, weekday: number, time: string) => `${addDays(monday, week * 7 + weekday)} ${time}`
  const idsOf = (names: string) => names.split(' ').map((name) => people[name]!.id)
  const isOver = (time: string) => time < now()
  /** The first of these people is the host. */
  const addItemFor = (names: string, title: string, htime: string, otherFields: Partial<ScheduleItem> = {}) => {
    const [huser, ...assit] = idsOf(names)
    return addItem({ org_id: firm.id, title, htime, huser: huser!, assit: assit.join(), ...otherFields })
  }

  /** Something that takes one or more days. It is left out where one of them is off. */
  const addEvent = (names: string, title: string, htime: string, endtime: string, otherFields: Partial<ScheduleItem> = {}) => {
    const days = Array.from({ length: daysBetween(dayOf(htime), dayOf(endtime)) + 1 }, (_, at) => addDays(dayOf(htime), at))
    if (!days.some(isDayOff)) addItemFor(names, title, htime, { endtime, ...otherFields })
  }
  const allDay = { allday: 1 }
  addEvent('沈一帆', '上海出差：工程款案调解', timeOn(1, 1, '00:00'), timeOn(1, 3, '23:59'), { ...allDay, color: colourAt(3) })
  addEvent('陆青', '深圳并购项目尽职调查', timeOn(0, 2, '13:00'), timeOn(0, 4, '18:00'), { color: colourAt(4) })
  addEvent('陈立', '省律协年会', timeOn(2, 3, '00:00'), timeOn(2, 4, '23:59'), allDay)
  addEvent('钱芸', '季度报税截止', timeOn(1, 3, '00:00'), timeOn(1, 3, '23:59'), { ...allDay, color: colourAt(1) })
  addItemFor('沈一帆', '年休假', timeOn(3, 0, '00:00'), { ...allDay, endtime: timeOn(3, 4, '23:59') })
  addItemFor('陈立', '体检', timeOn(0, 4, '08:00'), { endtime: timeOn(0, 4, '11:00'), is_private: 1 })
  addItemFor('周敏', '与候选人面谈', timeOn(1, 0, '17:00'), { is_private: 1, assit: idsOf('陈立').join() })

  const weeks = [-2, -1, 0, 1, 2, 3, 4]
  for (const name of Object.keys(dailyWork)) {
    const casesToHear = casesAwaitingHearing(people[name]!)
    for (const week of weeks) {
      if (!casesToHear.length) break
      const htime = moveToWorkday(timeOn(week, randomInteger(0, 4), pickOne(['09:00', '14:00'])))
      const [huser, ...assit] = idsOf(`${name} 何晓雨`)
      const item = { htime, huser: huser!, assit: assit.join(), color: colourAt(0), remind_time: shiftTime(htime, -1) }
      const [heardCase] = casesToHear.splice(randomInteger(0, casesToHear.length - 1), 1)
      seedHearing(firm, heardCase!, pickOne(courtrooms), item)
    }
  }
  // The daily work is done around the hearings.
  for (const [name, titles] of Object.entries(dailyWork)) {
    const { id } = people[name]!
    const ownCases = cases
      .all({ user_id: id, g_status: 1 }, 'ORDER BY id LIMIT 40')
      .filter(({ type, process_text }) => type < 4 && process_text !== '执行')
    for (const week of weeks) {
      for (let weekday = 0; weekday < 5; weekday++) {
        for (const time of new Set([pickOne(slots), pickOne(slots)])) {
          const htime = timeOn(week, weekday, time)
          const endtime = addHours(htime, 1)
          const title = pickOne(titles)
          const matterFields =
            ownCases.length && !workWithoutCase.includes(title) && randomInteger(0, 2)
              ? { type: 1 as const, linkid: pickOne(ownCases).id }
              : {}
          const colourFields = randomInteger(0, 5) ? {} : { color: colourAt(randomInteger(0, 8)) }
          if (isDayOff(dayOf(htime)) || busyIdsBetween(htime, endtime).includes(String(id))) continue
          addItemFor(name, title, htime, {
            endtime,
            time_cost: 60,
            hstatus: isOver(htime) && randomInteger(0, 9) > 0 ? 1 : 0,
            ...matterFields,
            ...colourFields,
          })
        }
      }
    }
  }

  const seriesStart = (weekday: number, time: string) => timeOn(-6, weekday, time)
  const addMeeting = (
    names: string,
    title: string,
    start: string,
    hours: number,
    repeat_rule: string,
    otherFields: Partial<ScheduleItem> = {},
  ) => addItemFor(names, title, start, { endtime: addHours(start, hours), repeat_rule, ...otherFields })
  addMeeting('陈立 周敏', '合伙人会议', seriesStart(0, '11:00'), 1, weeklyRule(0), { color: colourAt(2) })
  const skipped = weekdayHolidaysFrom(dayOf(seriesStart(0, '')))
  addMeeting('周敏 沈一帆 何晓雨', '诉讼部案件讨论', seriesStart(3, '16:00'), 2, weeklyRule(3), { skipped })
  addMeeting('何晓雨', '整理当日收文', seriesStart(0, '17:00'), 1, weeklyRule(0, 1, 2, 3, 4), { skipped })
  addMeeting('钱芸 陈立', '应收账款核对', `${addDays(monday, -60).slice(0, 7)}-10 10:00`, 1, monthlyRule(10))
  addMeeting('陈立 周敏 陆青', '团队业务复盘', seriesStart(4, '17:00'), 1, weeklyRule(4), { org_id: team.id, skipped })

  const undatedWork = {
    陈立: '修订委托代理合同模板',
    周敏: '整理建设工程类案汇编',
    沈一帆: '申请外地律师会见预约',
    陆青: '更新劳动用工清单',
    何晓雨: '采购档案盒',
    钱芸: '更换开票税盘',
  }
  for (const [name, title] of Object.entries(undatedWork)) addItemFor(name, title, '')
  for (const name of ['周敏', '沈一帆', '何晓雨', '钱芸'])
    users.update(people[name]!.id, { bind_wxgz: 1, wxnotify: 1, wx_openid: `wx-${people[name]!.id}` })
}
