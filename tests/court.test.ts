import { expect, test } from 'vitest'
import { sealTerm } from '../src/domain/matters/court/preservations'
import { APP_URL, requestAs, setNextAnswer, storedRows } from './app'
import { swipe, usePhone } from './browser'
import { button, confirm, pick, row, signIn, textOn, VISIBLE_PAGE, write } from './screen'

const openPhone = usePhone()
const name = '禾岸家居诉鲲远物流公路货物运输合同纠纷案'
const cid = 1
/** From the workbench's coming hearings to the courts of a case. */
async function openCourts() {
  const page = await openPhone(`${APP_URL}#/packageOther/login-guide/index`)
  await signIn(page, 'chenli')
  await textOn(page, '待开庭案件').tap()
  await textOn(page, name).tap()
  await textOn(page, '受理情况').tap()
  await textOn(page, '财产保全').waitFor()
  return page
}

test('saving a procedure stores its court and photo, and adds its hearing to the schedule', async () => {
  const requestAsColleague = await requestAs('chenli')
  await requestAsColleague('put', 'caseProcess', { process_id: '1', unit_type: '' })
  // A hearing that is planned already is not planned again.
  await requestAsColleague('delete', `record/${storedRows('schedule_items', 'title', '开庭审理')[0]!.rcode}`, {})
  const page = await openCourts()
  await textOn(page, '杭州市西湖区人民法院').tap()
  await pick(page, '所在地区', '宁波市')
  expect(await row(page, '所在地区').locator('textarea').inputValue()).toBe('浙江省宁波市')
  await write(page, '受理机构', '海曙')
  await textOn(page, '宁波市海曙区人民法院').tap()
  // The court's name also survives a wrong choice.
  await Promise.all([page.waitForResponse(/laworg/), pick(page, '受理机构类型', '检察院')])
  await pick(page, '受理机构类型', '法院')

  await button(page, '上传附件').tap()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('上传图片').tap()])
  await chooser.setFiles([1, 2].map((at) => ({ name: `判决书${at}.png`, mimeType: 'image/png', buffer: Buffer.from('picture') })))
  await textOn(page, '判决书2.png').waitFor()
  await page.locator(`${VISIBLE_PAGE} .van-cell`).filter({ hasText: '判决书1.png' }).getByRole('button', { name: '删除' }).tap()
  await confirm(page, '此操作将删除该文件', '删除')
  await textOn(page, '判决书1.png').waitFor({ state: 'hidden' })

  await page.getByRole('checkbox').filter({ visible: true }).tap()
  const hearings = () => storedRows('schedule_items', 'linkid', cid).filter(({ title }) => title === `开庭-${name}`)
  await setNextAnswer('caseProcess', { do: 'refuse', msg: '稍后再试' })
  await button(page, '保存').tap()
  await confirm(page, '稍后再试')
  expect(hearings()).toEqual([])
  await button(page, '保存').tap()
  await textOn(page, '宁波市海曙区人民法院').waitFor()
  const [process] = storedRows('case_processes', 'cid', cid) as [{ id: number; data: { trial_time: string }; file_ids: number[] }]
  await expect.poll(hearings).toMatchObject([{ type: 1, related_process_id: process.id, htime: process.data.trial_time }])
  expect(storedRows('files', 'id', process.file_ids.join())).toMatchObject([{ file_name: '判决书2', linktype: 1, linkid: cid }])
})

test('a file that is added to a stored procedure becomes a document of its case without approval', async () => {
  await (await requestAs('chenli'))('put', 'orgInfo', { process_apply_status: '1' })
  const page = await openCourts()
  await page
    .locator(VISIBLE_PAGE)
    .getByText(/人民法院$/)
    .first()
    .tap()
  await button(page, '上传附件').tap()
  await page.getByText('系统文件').tap()
  const upload = page.frameLocator('iframe')
  await upload.locator('input').setInputFiles({ name: '传票.pdf', mimeType: 'application/pdf', buffer: Buffer.from('summons') })
  await upload.getByText('已上传').waitFor()
  await page.goBack()
  await textOn(page, '传票.pdf').waitFor()
  await button(page, '保存').tap()
  await textOn(page, '添加承办人').waitFor()
  expect(storedRows('files', 'file_name', '传票')).toMatchObject([{ file_type: 'casefile', linktype: 1, linkid: cid }])
})

test('an undertaker can be added to a procedure, called and deleted', async () => {
  const page = await openCourts()
  await textOn(page, '添加承办人').tap()
  await button(page, '保存').tap()
  await page.getByText('请输入承办了姓名').waitFor()
  await write(page, '姓名：', '顾清')
  await write(page, '联系方式：', '0571-86000000')
  await pick(page, '角色：', '法官')
  await button(page, '保存').tap()
  await page.getByText('请选择关联程序').waitFor()
  await pick(page, '关联程序：', '一审')
  await button(page, '保存').tap()

  await textOn(page, '顾清').tap()
  await button(page, '电话呼叫').waitFor()
  await button(page, '删除').tap()
  await confirm(page, '此操作将删除该承办人', '删除')
  await textOn(page, '添加承办人').waitFor()
  await textOn(page, '顾清').waitFor({ state: 'hidden' })
})

test('a preservation shows when it ends, and its card stays until the server has deleted it', async () => {
  const page = await openCourts()
  await button(page, '添加').tap()
  await row(page, '关联案件：').tap()
  await page.getByText('禁止修改').waitFor()
  await pick(page, '财产类型：', '股权')
  const sealDate = await row(page, '查封日期：').locator('input').inputValue()
  const { cf_d_date } = sealTerm(7, sealDate)!
  expect(await row(page, '查封到期日：').locator('input').inputValue()).toBe(cf_d_date)
  await button(page, '保存').tap()
  await page.getByText('请填写保全金额').waitFor()
  await write(page, '保全金额：', '八十万')
  await button(page, '保存').tap()
  await confirm(page, '金额必须是数字')
  await write(page, '保全金额：', '800000')
  await button(page, '保存').tap()

  const card = page.locator(`${VISIBLE_PAGE} .slide`).filter({ hasText: cf_d_date })
  // Trying a tap waits until the page stands still.
  await card.getByText('鲲远物流有限公司').tap({ trial: true })
  const { id } = storedRows('preservations', 'cid', cid).at(-1)!
  const { x, y, width } = (await card.boundingBox())!
  const remove = async () => {
    await swipe(page, [x + width - 20, y + 20], [x + 20, y + 20])
    await card.getByRole('button', { name: '删除' }).tap()
    await confirm(page, '此操作将删除该保全信息', '删除')
  }
  await setNextAnswer(`property/${id}`, { do: 'refuse', msg: '稍后再试' })
  await remove()
  await confirm(page, '稍后再试')
  expect(await card.count()).toBe(1)
  await remove()
  await card.waitFor({ state: 'detached' })
})

test('an undertaker can be linked to another procedure after theirs was deleted', async () => {
  await (await requestAs('chenli'))('put', 'orgInfo', { process_apply_status: '0' })
  await (await requestAs('chenli'))('post', 'caseProcess', { case_id: String(cid), process_code: 'second' })
  const page = await openCourts()
  await page.locator(VISIBLE_PAGE).getByText('关联程序：一审').first().tap()
  await button(page, '上传附件').waitFor()
  await button(page, '删除').last().tap()
  await confirm(page, '确认删除？', '删除')
  await textOn(page, '关联程序：暂无').first().waitFor()
  await textOn(page, '徐文静').tap()
  await button(page, '编辑').tap()
  await pick(page, '关联程序：', '二审')
  await button(page, '保存').tap()
  const [second] = storedRows('case_processes', 'cid', cid)
  await expect.poll(() => storedRows('undertakers', 'name', '徐文静')).toMatchObject([{ related_process_id: second!.id }])
})
