import { itemColors } from '../../../src/domain/schedule/colors.ts'
import { weekdays } from '../../../src/domain/schedule/repeat/series.ts'
import { addDays, daysBetween } from '../../../src/domain/time/days.ts'
import { cases } from '../../matters/matters.ts'
import { users } from '../../people/accounts.ts'
import { addItem, dayOf, type ScheduleItem, shiftTime } from '../../schedule/items.ts'
import { now } from '../../time.ts'
import { drawing } from '../matters/matters.ts'
import type { Firm } from '../people.ts'
import { day } from '../units.ts'
import { busyBetween, courtrooms, heardSoon, holidaysFrom, hoursLater, inSession, isDayOff, seedHearing } from './hearings.ts'

/** The daily work of each colleague. */
const work: Record<string, string[]> = {
  陈立: ['与委托人电话沟通', '审定代理词', '约见新客户', '指导案件质证', '审阅重大合同', '拜访顾问单位'],
  周敏: ['起草上诉状', '与承办法官沟通', '整理证据目录', '准备庭审提纲', '调解方案测算', '审阅鉴定意见'],
  沈一帆: ['法院阅卷', '检索类案', '会见当事人', '起草答辩状', '调取工商档案', '立案材料送交'],
  陆青: ['审阅采购合同', '股东会决议起草', '合规培训备课', '尽调清单核对', '参加客户例会', '劳动合同修订'],
  何晓雨: ['扫描归档案卷', '预约会见', '打印庭审材料', '寄送律师函', '登记收文', '更新案件进度'],
  钱芸: ['核对到账款项', '开具发票', '报销单审核', '整理合同台账', '银行对账', '准备月度报表'],
}
/** Work that belongs to no case, or that fits only some stages of one. */
const besides = ['约见新客户', '审阅重大合同', '拜访顾问单位', '起草上诉状', '准备庭审提纲', '起草答辩状', ...work.陆青!]
const slots = ['09:30', '10:30', '13:30', '14:30', '15:30', '16:30']

const weekly = (...days: number[]) => JSON.stringify({ freq: 'WEEKLY', interval: 1, byDay: days.map((at) => weekdays[at]).join() })
const monthly = (date: number) => JSON.stringify({ freq: 'MONTHLY', interval: 1, byMonthDay: String(date) })
const color = (at: number) => JSON.stringify(itemColors[at])

/** Seven weeks around today for the firm's six people: their work, hearings, journeys, meetings and what has no day yet. */
export function seedWeeks({ firm, team, people }: Firm) {
  const { number, one } = drawing(614)
  const monday = addDays(day(0), -((new Date(day(0)).getUTCDay() + 6) % 7))
  const on = (week: number, weekday: number, time: string) => `${addDays(monday, week * 7 + weekday)} ${time}`
  const ids = (names: string) => names.split(' ').map((name) => people[name]!.id)
  const isOver = (time: string) => time < now()
  /** The first of these people is the host. */
  const add = (names: string, title: string, htime: string, more: Partial<ScheduleItem> = {}) => {
    const [huser, ...assit] = ids(names)
    return addItem({ org_id: firm.id, title, htime, huser: huser!, assit: assit.join(), ...more })
  }

  /** Something that takes one or more days. It is left out where one of them is off. */
  const event = (names: string, title: string, htime: string, endtime: string, more: Partial<ScheduleItem> = {}) => {
    const days = Array.from({ length: daysBetween(dayOf(htime), dayOf(endtime)) + 1 }, (_, at) => addDays(dayOf(htime), at))
    if (!days.some(isDayOff)) add(names, title, htime, { endtime, ...more })
  }
  const allDay = { allday: 1 }
  event('沈一帆', '上海出差：工程款案调解', on(1, 1, '00:00'), on(1, 3, '23:59'), { ...allDay, color: color(3) })
  event('陆青', '深圳并购项目尽职调查', on(0, 2, '13:00'), on(0, 4, '18:00'), { color: color(4) })
  event('陈立', '省律协年会', on(2, 3, '00:00'), on(2, 4, '23:59'), allDay)
  event('钱芸', '季度报税截止', on(1, 3, '00:00'), on(1, 3, '23:59'), { ...allDay, color: color(1) })
  add('沈一帆', '年休假', on(3, 0, '00:00'), { ...allDay, endtime: on(3, 4, '23:59') })
  add('陈立', '体检', on(0, 4, '08:00'), { endtime: on(0, 4, '11:00'), is_private: 1 })
  add('周敏', '与候选人面谈', on(1, 0, '17:00'), { is_private: 1, assit: ids('陈立').join() })

  const weeks = [-2, -1, 0, 1, 2, 3, 4]
  for (const name of Object.keys(work)) {
    const heard = heardSoon(people[name]!)
    for (const week of weeks) {
      if (!heard.length) break
      const htime = inSession(on(week, number(0, 4), one(['09:00', '14:00'])))
      const [huser, ...assit] = ids(`${name} 何晓雨`)
      const item = { htime, huser: huser!, assit: assit.join(), color: color(0), remind_time: shiftTime(htime, -1) }
      const [found] = heard.splice(number(0, heard.length - 1), 1)
      seedHearing(firm, found!, one(courtrooms), item)
    }
  }
  // The daily work is done around the hearings.
  for (const [name, titles] of Object.entries(work)) {
    const { id } = people[name]!
    const own = cases
      .all({ user_id: id, g_status: 1 }, 'ORDER BY id LIMIT 40')
      .filter(({ type, process_text }) => type < 4 && process_text !== '执行')
    for (const week of weeks) {
      for (let weekday = 0; weekday < 5; weekday++) {
        for (const time of new Set([one(slots), one(slots)])) {
          const htime = on(week, weekday, time)
          const endtime = hoursLater(htime, 1)
          const title = one(titles)
          const linked = own.length && !besides.includes(title) && number(0, 2) ? { type: 1 as const, linkid: one(own).id } : {}
          const look = number(0, 5) ? {} : { color: color(number(0, 8)) }
          if (isDayOff(dayOf(htime)) || busyBetween(htime, endtime).includes(String(id))) continue
          add(name, title, htime, {
            endtime,
            time_cost: 60,
            hstatus: isOver(htime) && number(0, 9) > 0 ? 1 : 0,
            ...linked,
            ...look,
          })
        }
      }
    }
  }

  const since = (weekday: number, time: string) => on(-6, weekday, time)
  const meeting = (names: string, title: string, start: string, hours: number, repeat_rule: string, more: Partial<ScheduleItem> = {}) =>
    add(names, title, start, { endtime: hoursLater(start, hours), repeat_rule, ...more })
  meeting('陈立 周敏', '合伙人会议', since(0, '11:00'), 1, weekly(0), { color: color(2) })
  const skipped = holidaysFrom(dayOf(since(0, '')))
  meeting('周敏 沈一帆 何晓雨', '诉讼部案件讨论', since(3, '16:00'), 2, weekly(3), { skipped })
  meeting('何晓雨', '整理当日收文', since(0, '17:00'), 1, weekly(0, 1, 2, 3, 4), { skipped })
  meeting('钱芸 陈立', '应收账款核对', `${addDays(monday, -60).slice(0, 7)}-10 10:00`, 1, monthly(10))
  meeting('陈立 周敏 陆青', '团队业务复盘', since(4, '17:00'), 1, weekly(4), { org_id: team.id, skipped })

  const undated = {
    陈立: '修订委托代理合同模板',
    周敏: '整理建设工程类案汇编',
    沈一帆: '申请外地律师会见预约',
    陆青: '更新劳动用工清单',
    何晓雨: '采购档案盒',
    钱芸: '更换开票税盘',
  }
  for (const [name, title] of Object.entries(undated)) add(name, title, '')
  for (const name of ['周敏', '沈一帆', '何晓雨', '钱芸'])
    users.update(people[name]!.id, { bind_wxgz: 1, wxnotify: 1, wx_openid: `wx-${people[name]!.id}` })
}
