import { expect, test } from 'vitest'
import { type ListedCase, stopInList, stopOnCasePage } from './caseGates'

const notFiled = '暂无法操作，原因：该案件尚未成功立案，请先进行立案操作~'
const draft = { status: 0, status_text: '待提交' } as const
const review = { status: 1, status_text: '审核中' } as const
const passed = { status: 2, status_text: '已通过' } as const
const refused = { status: -1, status_text: '不通过' } as const

test.each<[string, ListedCase, string | undefined, string | undefined]>([
  ['not filed', {}, notFiled, notFiled],
  ['filing under review', { firmcase_status: 1 }, notFiled, notFiled],
  ['filed', { firmcase_status: 2 }, undefined, undefined],
  ['a draft', { firmcase_status: 2, pending_done_apply: draft }, undefined, '该案件已有结案审批申请，当前审核状态：待提交'],
  [
    'a request in progress',
    { firmcase_status: 2, has_pending_done_approval: 1, pending_done_apply: review },
    '该案件已有进行中的结案审批申请',
    '该案件已有结案审批申请，当前审核状态：审核中',
  ],
  [
    'a refused request',
    { firmcase_status: 2, has_pending_done_approval: 0, pending_done_apply: refused },
    '该案件已有结案审批申请，当前审核状态：不通过。',
    '该案件已有结案审批申请，当前审核状态：不通过',
  ],
  [
    'a passed request',
    { firmcase_status: 2, pending_done_apply: passed },
    '该案件已有结案审批申请，当前审核状态：已通过。',
    '该案件已有结案审批申请，当前审核状态：已通过',
  ],
  ['a request to archive', { firmcase_status: 2, has_pending_archive_approval: 1, pending_archive_apply: review }, undefined, undefined],
])('closing a case with %s', (_, row, inList, onPage) => {
  expect(stopInList(row, 'done')?.text).toBe(inList)
  expect(stopOnCasePage({ ...row, firmcase_info: { status: row.firmcase_status ?? 0 } }, 'done')?.text).toBe(onPage)
})

test('archiving asks for its own request', () => {
  const row = { firmcase_status: 2, pending_archive_apply: refused, pending_done_apply: draft } as const
  expect(stopInList(row, 'archive')).toEqual({ text: '该案件已有归档审批申请，当前审核状态：不通过。', dialog: false })
})
