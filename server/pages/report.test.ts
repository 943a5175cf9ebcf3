import { expect, test } from 'vitest'
import { addDays } from '../../src/domain/time/days.ts'
import { reports } from '../groups/report.ts'
import { addItem } from '../schedule/items.ts'
import { today } from '../schedule/occurrences.ts'
import { useServer } from '../testing.ts'
import { reportPage } from './report.ts'

useServer()

test('the report for a client marks everything that is not done yet as planned', () => {
  const record = { org_id: 1, type: 1, linkid: 1, huser: 1 } as const
  const [yesterday, tomorrow] = [-1, 1].map((days) => `${addDays(today(), days)} 09:00`) as [string, string]
  addItem({ ...record, title: '调取监控', htime: yesterday })
  addItem({ ...record, title: '提交还款计划表', htime: tomorrow, hstatus: 1 })
  addItem({ ...record, title: '开庭，第九法庭', htime: yesterday })
  addItem({ ...record, title: '开庭，第十法庭', htime: tomorrow })
  reports.insert({ cid: 1, code: 'report' })
  const steps = reportPage('report').match(/(?<=<span>)[^<]*(?:监控|还款计划表|第[九十]法庭)/g)
  expect(steps?.sort()).toEqual(['开庭，第九法庭', '提交还款计划表', '计划：开庭，第十法庭', '计划：调取监控'])
})
