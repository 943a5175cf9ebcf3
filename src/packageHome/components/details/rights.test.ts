// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { ACA, allowMatter, api } from '@/api'
import { PAGE, Page } from '@/container/page'
import { state } from '@/store'
import { seesFiling, useRightsOn } from './rights'

/** What the user may do with each matter. */
const rights: Record<string, string> = { P1: 'addProjectRecord', C1: 'addCaseRecord' }
const asked = vi.spyOn(api.user, 'getPermission').mockImplementation((async ({ link_id }: { link_id: string }) => ({
  code: rights[link_id] ? 0 : 1,
  data: { page: ['caseBasic', 'projectBasic'].map((front_name) => ({ front_name })), action: [{ front_name: rights[link_id] }] },
})) as never)
const inForce = () => Object.values(rights).filter((name) => ACA(name))

function openPage(link_type: 2 | 3, link_id: string) {
  const page = new Page(1, 'x', { title: '', load: vi.fn() }, {})
  let have: () => Promise<boolean>
  const app = createApp({
    setup() {
      have = useRightsOn({ link_type, link_id })
      return () => null
    },
  })
  app.provide(PAGE, page).mount(document.createElement('div'))
  return { have: have!, show: () => page.emit('show') }
}

it('puts a matter’s rights in force again when its page is shown after another matter’s', async () => {
  await allowMatter({ link_type: 3, link_id: 'P1' })
  const project = openPage(3, 'P1')
  // Opened by its address: nothing has loaded its rights before.
  const one = openPage(2, 'C1')
  expect(await one.have()).toBe(true)
  expect(inForce()).toEqual(['addCaseRecord'])

  // A late answer for the covered page must not replace the rights of the visible one.
  expect(await project.have()).toBe(true)
  expect(inForce()).toEqual(['addCaseRecord'])
  project.show()
  expect(inForce()).toEqual(['addProjectRecord'])
  expect(asked).toHaveBeenCalledTimes(2)
})

it('says so when a matter is not open to the user', async () => {
  expect(await openPage(2, 'C9').have()).toBe(false)
})

it('shows filings of matters that a firm keeps, in whichever space the user works', () => {
  state.spaceData = { ...state.spaceData, type: 1 }
  expect([seesFiling({ org_type: 3 }), seesFiling({ org_type: 2 }), seesFiling({})]).toEqual([true, false, false])
  state.spaceData = { ...state.spaceData, type: 3 }
  expect([seesFiling({ org_type: 2 }), seesFiling({})]).toEqual([false, true])
})
