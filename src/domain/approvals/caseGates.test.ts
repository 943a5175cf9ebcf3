import { expect, test } from 'vitest'
import { describeCaseRequest, findBlockInList, findBlockOnCasePage, type ListedCase, type OpenCase } from './caseGates'

const notFiledMessage = '暂无法操作，原因：该案件尚未成功立案，请先进行立案操作~'
const draftRequest = { status: 0, status_text: '待提交' } as const
const openRequest = { status: 1, status_text: '审核中' } as const
const passedRequest = { status: 2, status_text: '已通过' } as const
const refusedRequest = { status: -1, status_text: '不通过' } as const

test.each<[string, ListedCase, string | undefined, string | undefined]>([
  ['not filed', {}, notFiledMessage, notFiledMessage],
  ['filing under review', { firmcase_status: 1 }, notFiledMessage, notFiledMessage],
  ['filed', { firmcase_status: 2 }, undefined, undefined],
  ['a draft', { firmcase_status: 2, pending_done_apply: draftRequest }, undefined, '该案件已有结案审批申请，当前审核状态：待提交'],
  [
    'a request in progress',
    { firmcase_status: 2, has_pending_done_approval: 1, pending_done_apply: openRequest },
    '该案件已有进行中的结案审批申请',
    '该案件已有结案审批申请，当前审核状态：审核中',
  ],
  [
    'a refused request',
    { firmcase_status: 2, has_pending_done_approval: 0, pending_done_apply: refusedRequest },
    '该案件已有结案审批申请，当前审核状态：不通过。',
    '该案件已有结案审批申请，当前审核状态：不通过',
  ],
  [
    'a passed request',
    { firmcase_status: 2, pending_done_apply: passedRequest },
    '该案件已有结案审批申请，当前审核状态：已通过。',
    '该案件已有结案审批申请，当前审核状态：已通过',
  ],
  [
    'a request to archive',
    { firmcase_status: 2, has_pending_archive_approval: 1, pending_archive_apply: openRequest },
    undefined,
    undefined,
  ],
])('closing a case is blocked without a filing or by an earlier closing request: %s', (_, row, expectedInList, expectedOnPage) => {
  expect(findBlockInList(row, 'done')?.text).toBe(expectedInList)
  expect(findBlockOnCasePage({ ...row, firmcase_info: { status: row.firmcase_status ?? 0 } }, 'done')?.text).toBe(expectedOnPage)
})

test('archiving a case is blocked by its archiving request, not by its closing request', () => {
  const row = { firmcase_status: 2, pending_archive_apply: refusedRequest, pending_done_apply: draftRequest } as const
  expect(findBlockInList(row, 'archive')).toEqual({ text: '该案件已有归档审批申请，当前审核状态：不通过。', dialog: false })
})

const closedCase = { j_time: '2026-03-05', ja_status_text: '判决' }
const requestedOutcome = { j_time: '2026-04-01', ja_status_text: '调解' }

test.each<[string, OpenCase, needsApproval: boolean, string[], string | undefined]>([
  ['there is no request', {}, false, ['', '', ''], '结案'],
  ['there is no request, but it needs one', {}, true, ['', '', '未结案（开启结案审批，结案需提交申请）'], '申请结案'],
  ['still a draft', { pending_done_apply: { ...draftRequest, ...requestedOutcome } }, true, ['2026-04-01', '调解', '待提交'], '申请结案'],
  ['under review', { pending_done_apply: { ...openRequest, ...requestedOutcome } }, true, ['2026-04-01', '调解', '审核中'], undefined],
  [
    'under review, but no longer needed',
    { pending_done_apply: { ...openRequest, ...requestedOutcome } },
    false,
    ['2026-04-01', '调解', '审核中'],
    '结案',
  ],
  [
    'the request was refused',
    { pending_done_apply: { ...refusedRequest, ...requestedOutcome } },
    true,
    ['2026-04-01', '调解', '上次申请未通过'],
    '申请结案',
  ],
  [
    'it is closed',
    { ...closedCase, pending_done_apply: { ...passedRequest, ...requestedOutcome } },
    true,
    ['2026-03-05', '判决', '已结案'],
    undefined,
  ],
  [
    'it is closed, and a new request is under review',
    { ...closedCase, pending_done_apply: { ...openRequest, ...requestedOutcome } },
    true,
    ['2026-04-01', '调解', '已结案'],
    undefined,
  ],
  ['it was closed without a request', closedCase, false, ['2026-03-05', '判决', '已结案'], '结案'],
  ['the request has passed, but names no day', { pending_done_apply: passedRequest }, false, ['', '', ''], '结案'],
])('the page of a case shows its closing and the next action when %s', (_, record, needsApproval, expectedTexts, expectedAction) => {
  const { day, outcome, state, action: actualAction } = describeCaseRequest(record, 'done', needsApproval)
  expect([day, outcome, state.text]).toEqual(expectedTexts)
  expect(actualAction).toBe(expectedAction)
})

test('an archived case shows the day and the place of its archive', () => {
  const record = {
    ...closedCase,
    g_time: '2026-05-01',
    pending_archive_apply: { ...refusedRequest, g_time: '2026-05-02', g_address: 'B 区 3 排' },
  }
  expect(describeCaseRequest(record, 'archive', true)).toEqual({
    day: '2026-05-01',
    outcome: 'B 区 3 排',
    state: { text: '已归档', colour: 'green' },
    action: undefined,
  })
})
