// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { feedback, modals } from '@/container/feedback'
import { commit, dispatch, state } from '@/store'
import { requestCameraInReview, requestCameraOnce } from './cameraNotice'
import { ACA, loadMatterPermissions } from './permission'
import { api } from './registry'

vi.mock('./registry', () => ({ api: { user: { getPermission: vi.fn() } } }))
const ask = vi.mocked(api.user.getPermission)

const lists = (page: string[], action: string[] = []) => ({
  page: page.map((front_name) => ({ front_name })),
  action: action.map((front_name) => ({ front_name })),
})

beforeEach(() => {
  dispatch('set_aca', null)
  feedback.toast.isVisible = false
})

it('ACA finds a right in its list of pages or actions, ignoring upper and lower case', () => {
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
] as const)('a matter opens only with the right to its page: %s', async (_, link_type, answer, isAllowed, message) => {
  answer ? ask.mockResolvedValue({ msg: '', ...answer }) : ask.mockRejectedValue(new Error('offline'))
  expect(await loadMatterPermissions({ link_type, link_id: 'C1' })).toBe(isAllowed)
  expect(ask).toHaveBeenLastCalledWith({ link_type, link_id: 'C1' })
  expect(state.aca).toEqual(isAllowed ? answer!.data : {})
  expect(feedback.toast.isVisible ? feedback.toast.text : '').toBe(message)
})

it('the camera notice shows until the user confirms it, or only while the app is under review', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => undefined)
  /** Answers the notice, if it shows; tells whether the upload goes on and whether the user was asked. */
  async function upload(permission: Promise<boolean>, how: 'confirm' | 'cancel') {
    const notices = modals.splice(0)
    for (const notice of notices) notice.answer(how)
    return [await permission, notices[0]?.text]
  }
  const notice = '为了【上传头像】功能，我们需要申请相机/相册存储权限。'
  const requestOnce = (key: string) => requestCameraOnce(key, '上传头像')
  expect(await upload(requestOnce('userImg'), 'cancel')).toEqual([false, notice])
  expect(await upload(requestOnce('userImg'), 'confirm')).toEqual([true, notice])
  expect(await upload(requestOnce('userImg'), 'cancel')).toEqual([true, undefined])
  expect(await upload(requestOnce('logo'), 'cancel')).toEqual([false, notice])

  const requestInReview = () => requestCameraInReview('userImg', '上传头像')
  expect(await upload(requestInReview(), 'cancel')).toEqual([true, undefined])
  commit('SET_VERSION_AUDIT_STATUS', true)
  expect(await upload(requestInReview(), 'cancel')).toEqual([false, notice])
})
