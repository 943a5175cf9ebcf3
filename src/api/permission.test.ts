// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { feedback, modals } from '@/container/feedback'
import { commit, dispatch, state } from '@/store'
import { cameraAllowedInReview, cameraAllowedOnce } from './cameraNotice'
import { ACA, allowMatter } from './permission'
import { api } from './registry'

vi.mock('./registry', () => ({ api: { user: { getPermission: vi.fn() } } }))
const ask = vi.mocked(api.user.getPermission)

const lists = (page: string[], action: string[] = []) => ({
  page: page.map((front_name) => ({ front_name })),
  action: action.map((front_name) => ({ front_name })),
})

beforeEach(() => {
  dispatch('set_aca', null)
  feedback.toast.shown = false
})

it('finds a right by its name, whatever its case, in the list of its kind', () => {
  expect([ACA('caseList', 'page'), ACA(1)]).toEqual([false, false])
  dispatch('set_aca', lists(['caseList'], ['addCase']))
  expect([ACA('CASELIST', 'page'), ACA('caseList'), ACA('addcase'), ACA(1)]).toEqual([true, false, true, true])
  dispatch('set_aca', lists(['caseList']))
  expect(ACA(1)).toBe(false)
})

it.each([
  ['the right entry', 2, { code: 0, data: lists(['CaseBasic']) }, true, ''],
  ['another kind of matter', 3, { code: 0, data: lists(['caseBasic']) }, false, '抱歉，无权限查看'],
  ['a refusal, already told', 2, { code: 1, data: null }, false, ''],
  ['a failure, already told', 2, undefined, false, ''],
] as const)('opens a matter or not: %s', async (_, link_type, answer, allowed, told) => {
  answer ? ask.mockResolvedValue({ msg: '', ...answer }) : ask.mockRejectedValue(new Error('offline'))
  expect(await allowMatter({ link_type, link_id: 'C1' })).toBe(allowed)
  expect(ask).toHaveBeenLastCalledWith({ link_type, link_id: 'C1' })
  expect(state.aca).toEqual(allowed ? answer!.data : {})
  expect(feedback.toast.shown ? feedback.toast.text : '').toBe(told)
})

it('asks for the camera as each upload wants it', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined)
  /** Answers the notice, if it shows; tells whether the upload goes on and whether the user was asked. */
  async function upload(allowed: Promise<boolean>, how: 'confirm' | 'cancel') {
    const asked = modals.splice(0)
    for (const notice of asked) notice.answer(how)
    return [await allowed, asked[0]?.text]
  }
  const notice = '为了【上传头像】功能，我们需要申请相机/相册存储权限。'
  const once = (key: string) => cameraAllowedOnce(key, '上传头像')
  expect(await upload(once('userImg'), 'cancel')).toEqual([false, notice])
  expect(await upload(once('userImg'), 'confirm')).toEqual([true, notice])
  expect(await upload(once('userImg'), 'cancel')).toEqual([true, undefined])
  expect(await upload(once('logo'), 'cancel')).toEqual([false, notice])

  const inReview = () => cameraAllowedInReview('userImg', '上传头像')
  expect(await upload(inReview(), 'cancel')).toEqual([true, undefined])
  commit('SET_VERSION_AUDIT_STATUS', true)
  expect(await upload(inReview(), 'cancel')).toEqual([false, notice])
})
