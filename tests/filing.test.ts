import { expect, test } from 'vitest'
import { APP_URL, setNextAnswer } from './app'
import { usePhone } from './browser'
import { button, confirm, field, goTo, loseAnswer, signInOn, VISIBLE_PAGE, write } from './screen'

const openAs = signInOn(usePhone())

test('charges cannot be saved before they are loaded, and a double tap files their case only once', async () => {
  const page = await openAs('chenli')
  const posts: string[] = []
  page.on('request', (request) => request.method() === 'POST' && posts.push(new URL(request.url()).pathname))

  const list = page.waitForResponse((response) => response.url().includes('lawcases/list'))
  await page.locator(VISIBLE_PAGE).locator('.tabbar').getByText('案件').tap()
  const [{ id, case_code, case_name }] = (await (await list).json()).data.data

  await setNextAnswer('charge', { do: 'fail' })
  const charges = `${APP_URL}#/packageHome/pages/child/charge?link_type=1&link_id=${id}&case_code=${case_code}`
  await page.goto(charges)
  await confirm(page, 'Oops~操作出现异常！')
  expect(await button(page, '保存').count()).toBe(0)
  await button(page, '加载失败，下拉重试').tap()
  await expect.poll(() => field(page, '标的额：').inputValue()).toMatch(/\d/)
  expect(posts).not.toContain('/api/charge')

  await button(page, '计时收费').tap()
  await page.locator(VISIBLE_PAGE).getByRole('radio', { name: '单一费率' }).tap()
  await write(page, '费率：', '1500')
  await setNextAnswer('charge', { do: 'refuse', msg: '暂时不能保存' })
  await button(page, '保存').tap()
  await confirm(page, '暂时不能保存')
  // The first save is stored, but its answer is lost.
  await loseAnswer(page, 'api/charge')
  await button(page, '保存').tap()
  await page.getByText('网络不流畅，请稍后再试').waitFor()
  await write(page, '费率：', '1800')
  await button(page, '保存').tap()
  await page.waitForURL(/case\/details\/child\/base-info/)

  await page.goto(`${APP_URL}#/packageHome/pages/child/filling/add?link_type=1&linkid=${id}&code=${case_code}`)
  await page.locator(VISIBLE_PAGE).getByText(case_name).waitFor()
  await page.locator(VISIBLE_PAGE).getByText('1800元/小时').waitFor()
  await button(page, '立即申请').tap()
  await page.getByText('审批流程不能为空').waitFor()
  await page.locator(VISIBLE_PAGE).getByText('选择审批流程*').tap()
  await page.locator(VISIBLE_PAGE).locator('.van-picker').getByText('确定').tap()
  await page.locator(VISIBLE_PAGE).locator('.van-picker').waitFor({ state: 'hidden' })
  await button(page, '立即申请').dblclick()
  await page.waitForURL(/firm-detail\/index\?code=\w+&link_type=6&type=1/)
  expect(posts.filter((path) => path === '/api/firmcase')).toHaveLength(1)
  // The sent form is gone: nobody files the matter a second time on the way back.
  await page.goBack()
  await page.waitForURL(/case\/details\/child\/base-info/)
})

test('the names of hundreds of parties are searched for conflicts of interest', async () => {
  const page = await openAs('chenli')
  const names = [...Array.from({ length: 300 }, (_, at) => `第${at}建筑工程有限公司`), '海川服饰']
  await goTo(page, `packageFirm/firm-conflict/index?searchTxt=${encodeURIComponent(names.join())}`)
  await page.locator(VISIBLE_PAGE).locator('.card').filter({ hasText: '海川服饰' }).first().waitFor()
})
