// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { ACA, api, loadMatterPermissions } from '@/api'
import { PAGE, Page } from '@/container/page'
import { state } from '@/store'
import { canSeeFiling, useMatterRights } from './rights'

/** What the user may do with each matter. */
const rights: Record<string, string> = { P1: 'addProjectRecord', C1: 'addCaseRecord' }
const getPermission = vi.spyOn(api.user, 'getPermission').mockImplementation((async ({ link_id }: { link_id: string }) => ({
  code: rights[link_id] ? 0 : 1,
  data: { page: ['caseBasic', 'projectBasic'].map((front_name) => ({ front_name })), action: [{ front_name: rights[link_id] }] },
})) as never)
const activeRights = () => Object.values(rights).filter((name) => ACA(name))

function openPage(link_type: 2 | 3, link_id: string) {
  const page = new Page(1, 'x', { title: '', load: vi.fn() }, {})
  let loadRights: () => Promise<boolean>
  const app = createApp({
    setup() {
      loadRights = useMatterRights({ link_type, link_id })
      return () => null
    },
  })
  app.provide(PAGE, page).mount(document.createElement('div'))
  return { loadRights: loadRights!, show: () => page.emit('show') }
}

it('puts a matter’s rights in force again when its page is shown after another matter’s', async () => {
  await loadMatterPermissions({ link_type: 3, link_id: 'P1' })
  const projectPage = openPage(3, 'P1')
  // Opened by its address: nothing has loaded its rights before.
  const casePage = openPage(2, 'C1')
  expect(await casePage.loadRights()).toBe(true)
  expect(activeRights()).toEqual(['addCaseRecord'])

  // A late answer for the covered page must not replace the rights of the visible one.
  expect(await projectPage.loadRights()).toBe(true)
  expect(activeRights()).toEqual(['addCaseRecord'])
  projectPage.show()
  expect(activeRights()).toEqual(['addProjectRecord'])
  expect(getPermission).toHaveBeenCalledTimes(2)
})

it('returns false when the user may not open the matter', async () => {
  expect(await openPage(2, 'C9').loadRights()).toBe(false)
})

it('shows filings of matters that a firm keeps, in whichever space the user works', () => {
  state.spaceData = { ...state.spaceData, type: 1 }
  expect([canSeeFiling({ org_type: 3 }), canSeeFiling({ org_type: 2 }), canSeeFiling({})]).toEqual([true, false, false])
  state.spaceData = { ...state.spaceData, type: 3 }
  expect([canSeeFiling({ org_type: 2 }), canSeeFiling({})]).toEqual([false, true])
})
