// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { nextTick, watch } from 'vue'

const restart = async () => {
  vi.resetModules()
  return { ...(await import('.')), ...(await import('./cookies')), ...(await import('./sessionData')) }
}

/** What a browser does when it closes. */
function forgetCookies() {
  for (const cookie of document.cookie.split('; ')) {
    // biome-ignore lint/suspicious/noDocumentCookie: the test environment has no cookie store interface
    document.cookie = `${cookie.split('=')[0]}=; path=/; max-age=-1`
  }
}

beforeEach(() => {
  localStorage.clear()
  forgetCookies()
})

it('keeps the session from one run to the next until it is cleared', async () => {
  const first = await restart()
  expect(first.state.user_info).toEqual({})
  first.dispatch('set_user_info', { login: true, token: 'one' })
  first.commit('SET_USER_INFO', { ...first.state.user_info, token: 'two' })
  first.commit('SET_WEB_URL', 'https://example.com')

  const second = await restart()
  expect(second.state.user_info).toEqual({ login: true, token: 'two' })
  expect(second.state.web_url).toBe('')
  second.dispatch('set_user_info', null)
  expect(second.state.user_info).toEqual({})
  expect(localStorage.length).toBe(0)
})

it('starts as empty where the stored text is damaged', async () => {
  localStorage.setItem('oa_storage_user_info', '{"login":tr')
  localStorage.setItem('oa_storage_spaceData', '[1]')
  localStorage.setItem('oa_storage_aca', 'null')
  localStorage.setItem('__cookie_store__', '{')
  const { state, cookieStorage, cookieHeader } = await restart()
  expect([state.user_info, state.spaceData, state.aca]).toEqual([{}, {}, {}])
  expect(cookieHeader()).toBe('')
  cookieStorage.set('client_type', 'app')
  expect(cookieStorage.get('client_type')).toBe('app')
})

it('clears a field to its own empty value, with a new object each time', async () => {
  const { state, commit } = await restart()
  commit('SET_EXPENSE_UPDATE', null)
  commit('SET_SIGN', '')
  commit('SET_CONTRACT_UPDATE', false)
  expect(state).toMatchObject({ expense_update: { update: false }, sign: false, contract_update: '' })
  commit('SET_BASE_DATA', null)
  state.base_data.isFresh = true
  commit('SET_BASE_DATA', null)
  expect(state.base_data).toEqual({})
})

it('keeps the camera answers of each feature apart', async () => {
  const { state, commit } = await restart()
  commit('SET_CAMERA_AUTH', { key: 'userImg', value: 1 })
  commit('SET_CAMERA_AUTH', { key: 'contractAdd', value: 0 })
  expect(state.camera_auth).toEqual({ userImg: 1, contractAdd: 0 })
})

it('notifies watchers of every new object, but of a time stamp only when it has changed', async () => {
  const { state, commit } = await restart()
  const stage = vi.fn()
  const trial = vi.fn()
  watch(() => state.stage_update, stage)
  watch(() => state.trail_update, trial)
  for (let i = 0; i < 2; i++) {
    commit('SET_STAGE_UPDATE', { update: true })
    commit('SET_TRAIL_UPDATE', 1_700_000_000_000)
    await nextTick()
  }
  expect([stage.mock.calls.length, trial.mock.calls.length]).toEqual([2, 1])
})

it('sends the cookies of the server and no others', async () => {
  const foreign = { name: 'x', value: '1', domain: 'example.com' }
  localStorage.setItem('__cookie_store__', JSON.stringify([foreign]))
  const { cookieStorage, cookieHeader } = await restart()
  cookieStorage.set('user_org_id', 11)
  cookieStorage.set('client_type', 'app')
  cookieStorage.set('user_org_id', 12)
  expect(cookieHeader()).toBe('oa_storage_client_type=%22app%22;oa_storage_user_org_id=12')
  expect(document.cookie.split('; ').sort()).toEqual(['oa_storage_client_type=%22app%22', 'oa_storage_user_org_id=12'])

  cookieStorage.remove('user_org_id')
  expect(cookieStorage.get('user_org_id')).toEqual({})
  expect(document.cookie).toBe('oa_storage_client_type=%22app%22')
  expect(JSON.parse(localStorage.getItem('__cookie_store__')!)).toContainEqual(foreign)
  expect(() => cookieStorage.get('')).toThrow('没有找到key。')
})

it('sends the space of its own tab after another tab has changed to another space', async () => {
  const tab = await restart()
  tab.cookieStorage.set('user_org_id', 11)
  const otherTab = await restart()
  otherTab.cookieStorage.set('user_org_id', 12)
  expect(tab.cookieHeader()).toBe('oa_storage_user_org_id=11')
})

it('gives the browser its cookies back after it forgot them', async () => {
  const { cookieStorage } = await restart()
  cookieStorage.set('user_org_id', 12)
  forgetCookies()
  await restart()
  expect(document.cookie).toBe('oa_storage_user_org_id=12')
})

it('keeps a user’s choices until another user signs in, and the values of the phone for good', async () => {
  const { cookieStorage, forgetOtherUsers, forgetSession } = await restart()
  forgetOtherUsers(1)
  for (const key of ['device_id', 'hstatus', 'queryType', 'keyword']) localStorage.setItem(key, 'x')
  for (const key of ['client_type', 'createSysCalendar', 'user_org_id']) cookieStorage.set(key, 1)
  const remainingKeys = () => [...Object.keys(localStorage), ...cookieStorage.keys()].filter((key) => !/^(__|last_)/.test(key)).sort()
  forgetSession()
  forgetOtherUsers(1)
  expect(remainingKeys()).toEqual(['client_type', 'createSysCalendar', 'device_id', 'hstatus'])
  forgetOtherUsers(2)
  expect(remainingKeys()).toEqual(['client_type', 'device_id'])
})
