import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { createDocx } from '../server/demo/docx'
import { storedRows } from './app'
import { usePhone } from './browser'
import { button, goTo, openMatter, pick, row, sheet, signInOn, textOn, VISIBLE_PAGE, write } from './screen'

const openAs = signInOn(usePhone())
const name = '杭州澄溪茶业有限公司 Vs 宁波沐川供应链有限公司'
const contract = createDocx(`委托代理合同
甲方（委托人）：杭州澄溪茶业有限公司
乙方（受托人）：明澄律师事务所
甲方因与宁波沐川供应链有限公司买卖合同纠纷一案，委托乙方代理一审。
本案标的额为人民币486,000元，律师代理费为人民币40,000元。`)

/** Approves the request that a notice is about. */
async function passFromNotice(page: Page, notice: string) {
  await goTo(page, 'packageOther/message/index')
  await textOn(page, '审批通知').tap()
  await textOn(page, notice).tap()
  await textOn(page, '审核信息').tap()
  await button(page, '通过').tap()
  await button(page, '保存').tap()
  await textOn(page, '已通过').last().waitFor()
}

test('a case from a client’s contract is filed, and its expense reimbursed, by way of the notices', async () => {
  const lawyer = await openAs('luqing', 'packageHome/pages/case/create')
  await lawyer.getByText('AI智能表单填充').tap()
  await lawyer.getByText('系统文件').tap()
  const upload = lawyer.frameLocator('iframe')
  await upload.locator('input').setInputFiles({ name: '委托代理合同.docx', mimeType: 'application/octet-stream', buffer: contract })
  await upload.getByText('已上传').waitFor()
  await lawyer.goBack()
  await lawyer.getByText('ai识别完成，请检查页面填充结果').waitFor()
  await button(lawyer, '确认提交').tap()
  await lawyer.waitForURL(/case\/details/)
  expect(storedRows('cases', 'case_name', name)).toMatchObject([{ anyou: '买卖合同纠纷', c_amount: 48600000, w_fee: 4000000 }])

  await openMatter(lawyer, 'case', name, 'child/base-info')
  await textOn(lawyer, '律所立案').tap()
  await textOn(lawyer, '申请律所立案').tap()
  await pick(lawyer, '选择审批流程*', '普通立案审批')
  await button(lawyer, '立即申请').tap()
  await lawyer.waitForURL(/firm-detail/)
  const partner = await openAs('zhoumin')
  await passFromNotice(partner, `陆青提交了立案申请：${name}`)

  await openMatter(lawyer, 'case', name, 'index')
  await textOn(lawyer, '财务情况').tap()
  await textOn(lawyer, '财务概览').waitFor()
  await button(lawyer, '添加').tap()
  await write(lawyer, '费用名称：', '保全保险费')
  await write(lawyer, '金额：', '860.50')
  await row(lawyer, '发生日期：').tap()
  await sheet(lawyer).getByRole('button', { name: '确定' }).tap()
  await pick(lawyer, '费用承担者：', '单位')
  await pick(lawyer, '报销状态：', '待报销')
  await button(lawyer, '提交').tap()
  await textOn(lawyer, '立即申请').tap()
  await pick(lawyer, '审批流程：', '费用审批')
  await button(lawyer, '提交').tap()
  await lawyer.waitForURL(/firmexpense/)
  await passFromNotice(partner, '陆青提交了报销申请：保全保险费')
  await passFromNotice(await openAs('qianyun'), '陆青提交了报销申请：保全保险费')

  await openMatter(lawyer, 'case', name, 'index')
  await textOn(lawyer, '财务情况').tap()
  const outlay = lawyer.locator(`${VISIBLE_PAGE} .card`).filter({ hasText: '保全保险费' })
  await outlay.getByText('待报销').tap()
  await pick(lawyer, '报销状态：', '已报销')
  await button(lawyer, '提交').tap()
  await outlay.getByText('已报销').waitFor()
  await goTo(lawyer, 'packageFinance/report/reportMyfundflow')
  await outlay.getByText('-860.50').waitFor()
}, 180_000)
