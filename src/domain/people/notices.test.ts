import { expect, test } from 'vitest'
import { noticeTarget } from './notices'

const notice = (type: number, data: unknown) => ({ type, action: '', data: typeof data === 'string' ? data : JSON.stringify(data) })

test.each([
  [1, { id: 7, case_code: 'C7' }, 'packageHome/pages/case/details/index', { id: 7, code: 'C7', type: 1 }, { link_type: 2, link_id: 'C7' }],
  [2, { id: 7, pr_code: 'P7' }, 'packageHome/pages/project/details/index', { id: 7, code: 'P7', type: 2 }, { link_type: 3, link_id: 'P7' }],
  [3, { id: 7, code: 'K7' }, 'packageHome/pages/client/details/index', { id: 7, code: 'K7', type: 3 }, { link_type: 4, link_id: 'K7' }],
  [4, { rcode: 'R1' }, 'packageOther/calendar/create', { code: 'R1' }, undefined],
  [11, { code: 'A1', linktype: 1 }, 'packageFirm/firm-detail/index', { code: 'A1', type: 1 }, undefined],
  [15, { code: 'A1' }, 'packageFirm/firm-detail/index', { code: 'A1', type: 5 }, undefined],
  [17, { code: 'A1' }, 'packageFirm/firm-detail/index', { code: 'A1', type: 7 }, undefined],
  [21, { notice_id: 3 }, 'packageOther/announce-detail/index', { id: 3 }, undefined],
  [
    31,
    { record_rcode: 'R2', repeat_modify_date: '2026-12-22', org_id: 3 },
    'packageOther/calendar/create',
    { code: 'R2', repeat_modify_date: '2026-12-22', org_id: 3 },
    undefined,
  ],
])('a notice of type %i with %j opens its page', (type, data, path, query, scope) => {
  expect(noticeTarget(notice(type, data))).toEqual({ path, query, ...(scope && { scope }) })
})

test.each([
  [99, { id: 1 }],
  [1, 'no JSON'],
  [1, 'null'],
  [4, {}],
])('a notice of type %i with %j opens nothing', (type, data) => {
  expect(noticeTarget(notice(type, data))).toBeUndefined()
})
