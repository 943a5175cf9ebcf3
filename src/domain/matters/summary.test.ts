import { expect, it } from 'vitest'
import type { ClientInfo, ProjectInfo } from './records'
import { summaries } from './summary'

const textsByName = (facts: { name: string; text: string }[]) => Object.fromEntries(facts.map(({ name, text }) => [name, text]))

it('shows the filing of a project only in a firm, and leaves missing values empty', () => {
  const project = {
    pr_status: 2,
    pr_type_text: '尽职调查',
    cl_name: '',
    funding: '0.00',
    start_time: '2026-03-01',
    end_time: '',
  } as ProjectInfo
  const endedSummary = summaries[2](project, true)
  expect(endedSummary.tag).toBe('已结束')
  expect(textsByName(endedSummary.facts)).toEqual({ 客户: '', 经费: '', 律所立项: '未立项', 周期: '2026/03/01 - ' })

  const firmcase_info = { id: 1, code: 'a', status: 1, status_text: '审核中' } as const
  const openProject = { ...project, pr_status: 1, funding: '5000.00', firmcase_info }
  expect(textsByName(summaries[2](openProject, true).facts)).toMatchObject({ 经费: '5000.00元', 律所立项: '审核中' })
  expect(textsByName(summaries[2](openProject, false).facts)).not.toHaveProperty('律所立项')
})

it('shows the dates of a client’s contract as days', () => {
  const client = { c_start_time: '2026-01-05 00:00:00', c_end_time: null as unknown } as ClientInfo
  expect(textsByName(summaries[3](client, true).facts)).toMatchObject({ 时间: '2026/01/05 - ' })
})
