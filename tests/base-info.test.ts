import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { APP_URL, requestAs, setNextAnswer, storedRows } from './app'
import { usePhone } from './browser'
import { button, confirm, openMatter, row, sheet, signIn, textOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()
/** The button in the heading of a section, and a named fact of the case. */
const sectionButton = (page: Page, title: string) => page.locator(`${VISIBLE_PAGE} h2.title`).filter({ hasText: title }).getByRole('button')
const fact = (page: Page, name: string) =>
  page.locator(`${VISIBLE_PAGE} .pair`).filter({ visible: true, hasText: new RegExp(`^${name}：`) })

const storedCase = (name: string) =>
  storedRows('cases', 'case_name', name)[0] as { id: number; case_code: string; suc_amount: number | null }
const freightCase = '禾岸家居诉鲲远物流公路货物运输合同纠纷案'

async function open(user: string, name: string) {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index`)
  await signIn(page, user)
  await openMatter(page, 'case', name, 'child/base-info')
  await textOn(page, '案件信息').waitFor()
  return page
}

test('base data are changed on their form, which keeps what was typed when the server refuses', async () => {
  const page = await open('chenli', freightCase)
  await sectionButton(page, '基本信息').tap()
  await row(page, '案件类型：').tap()
  await page.getByText('禁止修改').waitFor()
  await expect.poll(() => row(page, '案由：').locator('textarea').inputValue()).toBe('运输合同纠纷')
  const amount = row(page, '胜诉金额：').locator('input')
  await amount.fill('0.00')
  await amount.tap()
  await page.keyboard.type('12a.345')
  await write(page, '案件阶段：', '等待判决')
  await row(page, '关联项目：').tap()
  await sheet(page).getByRole('option', { name: '禾岸家居供应链合同合规专项' }).tap()
  await sheet(page).getByText('完成').tap()
  await setNextAnswer(`lawcases/${storedCase(freightCase).id}`, { do: 'refuse', msg: '稍后再试' })
  await button(page, '保存').tap()
  await confirm(page, '稍后再试')
  expect(await amount.inputValue()).toBe('12.34')
  await button(page, '保存').tap()

  await fact(page, '当前阶段').getByText('等待判决').waitFor()
  expect(await fact(page, '胜诉金额').innerText()).toContain('12.34')
  expect(await fact(page, '关联项目').innerText()).toMatch(/：\s*$/)
  expect(await fact(page, '运单号').innerText()).toContain('KY20260518')
})

test('links between cases change only after the server accepts, and links to colleagues’ cases stay', async () => {
  const page = await open('zhoumin', freightCase)
  await textOn(page, '关联案件').tap()
  const cards = page.locator(`${VISIBLE_PAGE} section.card h3`).filter({ visible: true })
  const plant = '禾岸家居诉宏图建设厂房施工合同纠纷案'
  const service = '海川服饰诉鲲远物流服务合同纠纷案'
  const loan = '冯海波与萧涛民间借贷纠纷案'
  await textOn(page, plant!).waitFor()
  // A linked case on which this user does not work is not offered, and stays linked.
  const answer = page.waitForResponse((response) => response.url().includes('getMycases'))
  await button(page, '新增关联').tap()
  const offeredCases: { case_name: string }[] = (await (await answer).json()).data
  expect([plant, service, loan].map((name) => offeredCases.some(({ case_name }) => case_name === name))).toEqual([true, false, true])
  await sheet(page).getByPlaceholder('请输入关键词搜索').fill(loan!)
  await sheet(page).getByRole('option', { name: loan }).tap()
  await sheet(page).getByText('完成').tap()
  await expect.poll(() => cards.count()).toBe(3)

  await setNextAnswer(`lawcases/${storedCase(freightCase).id}`, { do: 'refuse', msg: '稍后再试' })
  await button(page, '解除关联').first().tap()
  await confirm(page, '稍后再试')
  expect(await cards.count()).toBe(3)
  await button(page, '解除关联').first().tap()
  await textOn(page, plant!).waitFor({ state: 'hidden' })
  expect(await cards.count()).toBe(2)
})

test('closing can be requested only for a filed case, and only once', async () => {
  await (await requestAs('chenli'))('put', 'orgInfo', { case_done_apply_status: '1' })

  const page = await open('chenli', '明川建设诉远汀置业工程款纠纷案')
  await textOn(page, '审核中').waitFor()
  await sectionButton(page, '结案信息').waitFor({ state: 'detached' })
  expect(await sectionButton(page, '归档信息').innerText()).toContain('归档')

  await openMatter(page, 'case', '海川服饰诉博闻文化著作权许可使用合同纠纷案', 'child/base-info')
  await button(page, '申请结案').tap()
  await confirm(page, '该案件尚未成功立案', '我知道了')
  await textOn(page, '律所立案').tap()
  await button(page, '申请律所立案').waitFor()
})

test('undertakers and strategies can be added and changed on the page of their case', async () => {
  const page = await open('chenli', freightCase)
  await fact(page, '承办人').getByRole('button').tap()
  await button(page, '立即提交').tap()
  await page.getByText('必填项').waitFor()
  await write(page, '姓名', '顾清')
  await button(page, '立即提交').tap()
  await button(page, '顾清（）').tap()
  await button(page, '删除').tap()
  await confirm(page, '此操作将删除该条信息')
  await button(page, '顾清（）').waitFor({ state: 'hidden' })

  await textOn(page, '办案策略').first().tap()
  await button(page, '添加').tap()
  await write(page, '问题描述：', '对方可能转移车辆')
  await button(page, '保存').tap()
  await textOn(page, '对方可能转移车辆').tap()
  await write(page, '解决方案：', '申请查封')
  await button(page, '保存').tap()
  await textOn(page, '申请查封').waitFor()
})

test('a user who may only read a case finds no buttons to change it', async () => {
  const page = await open('qianyun', freightCase)
  await fact(page, '案件协办').getByText('周敏').waitFor()
  expect(await button(page, '(编辑|添加|结案|归档|添加程序)').count()).toBe(0)
  for (const tab of ['关联案件', '办案策略']) await textOn(page, tab).first().tap()
  await textOn(page, '货损金额没有第三方凭证').waitFor()
  expect(await button(page, '(添加|新增关联|解除关联|删除)').count()).toBe(0)
})
