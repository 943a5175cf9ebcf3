import { expect, test } from 'vitest'
import courts from '../../../src/data/court-list.json' with { type: 'json' }
import { cpuGrowth, FILLERS } from '../../testing.ts'
import { courtPattern, fillForm } from './formFill.ts'

const processes = [
  { id: 'first', name: '一审' },
  { id: 'second', name: '二审' },
  { id: 'execution', name: '执行' },
]
const schema = processes.map(({ id, name }) => ({
  name: `getCaseProcessInfo_${id}`,
  fields: [{ key: 'la_time', type: 'string', description: `${name}-立案日期，格式YYYY-MM-DD HH:MM:SS` }],
}))
const filledProcess = [{ la_time: '2026-03-05' }]
const engagedFor = (process_id: string) => ({ _process_detection: { process_id } })

test.each([
  [
    '（2026）浙01民终88号\n立案日期：2026年3月5日',
    2,
    { getCaseProcessInfo_second: filledProcess, _process_detection: { process_id: 'second' } },
  ],
  ['立案日期：2026-03-05', 2, {}],
  ['（2026）浙01民终88号\n立案日期：2026-03-05', 1, {}],
  ['（2026）浙 0106 民初 88 号\n立案日期：2026-03-05', 1, { getCaseProcessInfo_first: filledProcess, ...engagedFor('first') }],
  ['起诉状\n原告（劳动仲裁申请人）：张三\n立案日期：2026-03-05', 1, { getCaseProcessInfo_first: filledProcess, ...engagedFor('first') }],
  ['劳动人事争议仲裁委员会\n受理案件通知书\n立案日期：2026-03-05', 1, {}],
  ['民事答辩状\n答辩人（原审原告）：张三\n因不服（2026）浙0106民初12号判决上诉一案', 3, engagedFor('second')],
  ['立案日期：2026-03-05', 1, { getCaseProcessInfo_first: filledProcess }],
  ['立案日期：2026年3月5日下午2时30分', 1, { getCaseProcessInfo_first: [{ la_time: '2026-03-05 14:30:00' }] }],
  ['委托代理合同\n一、乙方担任甲方第一审、第二审的代理人。', 3, engagedFor('first')],
  ['委托代理合同\n一、代理一审。\n二、代理权限：\n特别授权，代为上诉、申请执行。', 3, engagedFor('first')],
  ['委托代理合同\n甲方不服一审判决，委托乙方代理二审。\n一、代理费：一审四万元。', 3, engagedFor('second')],
  ['委托代理合同\n乙方代理甲方对鲲远公司申请执行。', 3, engagedFor('execution')],
  ['授权委托书\n现委托上列受委托人作为我单位的一审诉讼代理人。\n代理权限：代为申请执行。', 3, engagedFor('first')],
  ['委托代理合同\n一、代理权限：代为申请执行。\n二、协商不成的，二审终审。', 3, {}],
])('fills only the procedure that the document belongs to: %s, with %i to choose from', (text, processCount, answer) => {
  expect(fillForm(text, schema, processes.slice(0, processCount), [])).toMatchObject(answer)
  expect(Object.keys(fillForm(text, schema, processes.slice(0, processCount), []))).toHaveLength(Object.keys(answer).length)
})

test.each([
  ['286,000.50元', 286000.5],
  ['0.07万元', 700],
  ['1.2亿元', 120_000_000],
  ['人民币壹亿贰仟万元整', 120_000_000],
  ['叁佰零伍元贰角伍分', 305.25],
])('reads the amount %s', (amount, c_amount) => {
  const basics = [{ name: 'getCaseBasicInfo', fields: [{ key: 'c_amount', type: 'number', description: '标的额' }] }]
  expect(fillForm(`标的额：${amount}`, basics, [], [])).toEqual({ getCaseBasicInfo: [{ c_amount }] })
})

test.each([
  ['民事起诉状\n判令被告归还借款本金人民币350000元，利息以350000元为基数计算。\n事实与理由：原告出借400000元', 350000],
  ['民事起诉状\n判令被告支付货款30万元、违约金2万元，合计32万元', 320000],
  ['民事起诉状\n判令被告支付货款30万元、违约金2万元', undefined],
  ['民事起诉状\n判令被告返还押金5000元，支付违约金5000元', undefined],
  ['民事起诉状\n判令被告支付余款5万元（总价8万元，已付3万元）', undefined],
  ['民事起诉状\n判令被告每月支付抚养费2000元', undefined],
  ['民事判决书\n诉讼请求：判决离婚。被告辩称，已给付2000元', undefined],
  ['民事答辩状\n请求驳回诉讼请求：被告已归还12万元', undefined],
  ['民事上诉状\n一审判令上诉人支付违约金5万元', undefined],
])('takes the amount in dispute from the claims of a pleading, unless they leave it open: %s', (text, c_amount) => {
  const basics = [{ name: 'getCaseBasicInfo', fields: [{ key: 'c_amount', type: 'number', description: '标的额' }] }]
  const { getCaseBasicInfo } = fillForm(text, basics, [], [])
  expect(getCaseBasicInfo).toEqual(c_amount && [{ c_amount }])
})

test.each([
  ['受理法院为杭州市西湖区人民法院', { unit_name: '杭州市西湖区人民法院' }],
  ['甲方拟向佳木斯市向阳区人民法院起诉', { unit_name: '佳木斯市向阳区人民法院' }],
  ['甲方应支付代理费人民币80,000元', { w_fee: 80000 }],
  ['甲方应支付律师费8万元，分两期支付', { w_fee: 80000 }],
  ['风险代理费：按回款的8%支付\n基础律师费：人民币60,000元', { w_fee: 60000 }],
  ['争议解决：提交厦门仲裁委员会仲裁。\n甲方拟向湖里区人民法院起诉', { unit_name: '湖里区人民法院' }],
  ['案由：借款合同纠纷 标的额：35万元', { anyou: '借款合同纠纷', c_amount: 350000 }],
  ['双方的纠纷多次经社区调解，又因琐事产生纠纷。原告因买卖合同纠纷起诉', { anyou: '买卖合同纠纷' }],
  [
    '聘请律师合同\n因与__海门公司__的__承揽合同纠纷__一案，交纳代理费（大写）__肆万__元整（￥__40000__元）',
    { anyou: '承揽合同纠纷', w_fee: 40000 },
  ],
  ['民事答辩状\n因被答辩人诉答辩人承揽合同纠纷一案', { anyou: '承揽合同纠纷' }],
  ['你院受理的原告诉被告买卖合同纠纷一案', { anyou: '买卖合同纠纷' }],
  ['原告：张三\n被告：禾岸家具经营部\n原告张三与被告禾岸家具经营部买卖合同纠纷一案', { anyou: '买卖合同纠纷' }],
  ['代理费用\n1. 甲方预付差旅费5000元。\n2. 代理费为80000元', { w_fee: 80000 }],
  ['律师费80000（大写：捌万元整）', { w_fee: 80000 }],
  ['争议标的约人民币68万元，律师费\n人民币50000元', { c_amount: 680000, w_fee: 50000 }],
  ['邓某因涉嫌诈骗罪被刑事拘留', { anyou: '诈骗罪' }],
  ['原告：张三\n被告：禾岸公司\n第三人：海月公司\n张三与禾岸公司、第三人海月公司货运代理合同纠纷一案', { anyou: '货运代理合同纠纷' }],
  ['应到时间：2027年1月14日上午9时30分', { trial_time: '2027-01-14 09:30:00' }],
  ['传唤事由 开庭\n应到时间 2027年1月14日上午9时30分', { trial_time: '2027-01-14 09:30:00' }],
  ['委托代理合同\n案由：借款合同纠纷\n签订日期：2026年3月5日', { anyou: '借款合同纠纷', pr_time: '2026-03-05' }],
  ['刑事辩护协议\n案由：诈骗罪\n签订日期：2026年3月5日', { anyou: '诈骗罪', pr_time: '2026-03-05' }],
  ['采购合同\n标的额：35万元\n签订日期：2026年3月5日', { c_amount: 350000, pr_time: undefined }],
  ['民事起诉状\n起诉时需向人民法院提交身份证明。\n案由：借款合同纠纷', { anyou: '借款合同纠纷', unit_name: undefined }],
])('reads "%s"', (text, values) => {
  const fields = Object.keys(values).map((key) => ({ key, type: 'string', description: key }))
  expect(fillForm(text, [{ name: 'getCaseBasicInfo', fields }], [], [])).toEqual({ getCaseBasicInfo: [values] })
})

test('finds the name of every court', () => {
  const names = courts.map(({ cname }) => cname).filter((name) => name.endsWith('人民法院'))
  expect(names.filter((name) => courtPattern.exec(name)?.[1] !== name)).toEqual([])
})

test('finds values behind labels that contain special characters', () => {
  const labels = ['C++', '金额(含税', '[甲', '.*', '开庭\\d']
  const fields = labels.map((description, key) => ({ key: `f${key}`, type: 'string', description: `${description}，必填` }))
  const text = `本案${labels.map((label, n) => `${label} ：值${n}`).join('\n')}`
  expect(fillForm(text, [{ name: 'getCaseBasicInfo', fields }], [], [])).toEqual({
    getCaseBasicInfo: [{ f0: '值0', f1: '值1', f2: '值2', f3: '值3', f4: '值4' }],
  })
})

test('fills the parties with their details from a pleading', () => {
  const roles = [{ key: 'c_type', type: 'string', description: '诉讼地位', enum: ['原告', '被告', '第三人'] }]
  const text = `民事起诉状
原告：禾岸家居有限公司，住所地：杭州市文三路1号。
法定代表人：李明，总经理
　　被告（反诉原告）：张三，男，1980年1月1日生。身份证号：330106
附件：第三人：王五`
  expect(fillForm(text, [{ name: 'getCasePrivyc', fields: roles }], [], [])).toEqual({
    getCasePrivyc: [
      { dsr_type: '单位', name: '禾岸家居有限公司', c_type: '原告', type: '是', address: '杭州市文三路1号', legal_man: '李明' },
      { dsr_type: '个人', name: '张三', c_type: '被告', type: '否', sex: '男', card_num: '330106' },
    ],
  })
})

test.each([
  [
    '民事答辩状\n答辩人（被告）：禾岸公司，住所地杭州市文三路1号。\n被答辩人（原告）：张三，男，汉族，住杭州市学院路2号，公民身份号码330106。',
    [
      { dsr_type: '单位', name: '禾岸公司', c_type: '被告', type: '是', address: '杭州市文三路1号' },
      { dsr_type: '个人', name: '张三', c_type: '原告', type: '否', sex: '男', card_num: '330106', address: '杭州市学院路2号' },
    ],
  ],
  [
    '原告：禾岸公司，住所地杭州市文三路1号，统一社会信用代码9133。\n法定代表人：李明，身份证号码：330106，住址：杭州市学院路2号\n被告：老张小吃店，经营场所杭州市文三路3号\n经营者：张三，住杭州市学院路4号，身份证号码330107',
    [
      { dsr_type: '单位', name: '禾岸公司', c_type: '原告', type: '是', card_num: '9133', address: '杭州市文三路1号', legal_man: '李明' },
      { dsr_type: '单位', name: '老张小吃店', c_type: '被告', type: '否', address: '杭州市文三路3号', legal_man: '张三' },
    ],
  ],
  [
    '原告：张三，住杭州市学院路 2 号，身份证号码：330106\n被告：李四，公民身份号码 330107。',
    [
      { dsr_type: '个人', name: '张三', c_type: '原告', type: '是', card_num: '330106', address: '杭州市学院路 2 号' },
      { dsr_type: '个人', name: '李四', c_type: '被告', type: '否', card_num: '330107' },
    ],
  ],
  [
    '原告：李四\n委托诉讼代理人：王五，男，律师。\n被告一：禾岸公司\n被告二：张三',
    [
      { dsr_type: '个人', name: '李四', c_type: '原告', type: '是' },
      { dsr_type: '单位', name: '禾岸公司', c_type: '被告', type: '否' },
      { dsr_type: '个人', name: '张三', c_type: '被告', type: '否' },
    ],
  ],
  [
    '开庭通知\n原告：李四，电话13900001111\n被告：张三\n代理律师：王五，电话：13800002222\n第三人：禾岸公司\n联系人：黄法官，电话：0571-88881234',
    [
      { dsr_type: '个人', name: '李四', c_type: '原告', type: '是', phone: '13900001111' },
      { dsr_type: '个人', name: '张三', c_type: '被告', type: '否' },
      { dsr_type: '单位', name: '禾岸公司', c_type: '第三人', type: '否' },
    ],
  ],
  [
    '民事起诉状\n原告（自然人）\n姓名：李四\n性别：男□ 女☑\n原告（法人、非法人组织）\n名称：\n被告（法人、非法人组织） 名称：禾岸公司\n法定代表人/负责人：李明 职务：经理',
    [
      { dsr_type: '个人', name: '李四', c_type: '原告', type: '是', sex: '女' },
      { dsr_type: '单位', name: '禾岸公司', c_type: '被告', type: '否', legal_man: '李明' },
    ],
  ],
  [
    '委托代理合同\n委托人：李四\n受托人：明澄律师事务所\n委托人与禾岸公司劳动争议一案，委托受托人代理仲裁。',
    [
      { dsr_type: '个人', name: '李四', c_type: '申请人', type: '是' },
      { dsr_type: '单位', name: '禾岸公司', c_type: '被申请人', type: '否' },
    ],
  ],
  [
    '委托代理合同\n委托人：李四\n受托人：明澄律师事务所\n委托人因与禾岸公司、张三买卖合同纠纷一案，委托受托人代理一审。',
    [
      { dsr_type: '个人', name: '李四', c_type: '原告', type: '是' },
      { dsr_type: '单位', name: '禾岸公司', c_type: '被告', type: '否' },
      { dsr_type: '个人', name: '张三', c_type: '被告', type: '否' },
    ],
  ],
  [
    '聘请律师合同\n委托人\n姓名/名称\n李四\n性别\n女\n受托人\n名称\n明澄律师事务所\n案由\n继承纠纷\n对方当事人\n李五\n审级\n一审',
    [
      { dsr_type: '个人', name: '李四', c_type: '原告', type: '是', sex: '女' },
      { dsr_type: '个人', name: '李五', c_type: '被告', type: '否' },
    ],
  ],
  [
    '委托代理合同\n委托人：李四\n对方当事人（全称）：禾岸公司\n受托人：明澄律师事务所',
    [
      { dsr_type: '个人', name: '李四', c_type: '原告', type: '是' },
      { dsr_type: '单位', name: '禾岸公司', c_type: '被告', type: '否' },
    ],
  ],
  ['刑事辩护委托合同\n委托人：李四\n受托人：明澄律师事务所\n委托人因李五涉嫌诈骗罪一案，委托受托人辩护。', undefined],
])('fills the parties, each with only their own details: %s', (text, getCasePrivyc) => {
  expect(fillForm(text, [{ name: 'getCasePrivyc', fields: [] }], [], [])).toEqual({ getCasePrivyc })
})

test.each([
  [
    '民事起诉状\n原告：张三，男，住杭州市学院路2号，联系电话0571-88112233。\n被告：禾岸公司\n法定代表人：李明',
    { name: '张三', mark: '个人', sex: '男', address: '杭州市学院路2号', contact: '0571-88112233' },
  ],
  ['西湖区人民法院\n执行通知书\n联系人：黄法官\n联系电话：0571-88881234', undefined],
  ['借条\n今借到萧涛（身份证号：330103）人民币贰拾万元整。\n借款人：冯海波\n身份证号：330106\n电话：13600003333', undefined],
  ['合同编号：ZL-18\n房屋租赁合同\n出租方：王磊\n电话：13600003333\n承租方：海月公司\n法定代表人：李明', undefined],
  ['采购合同\n甲方：鲲远公司\n法定代表人：郑远\n乙方：海月公司\n电话：0571-88112233', undefined],
  ['委托人：禾岸公司\n法定代表人：李明\n身份证号：330106\n受托人：明澄律师事务所', { name: '禾岸公司', mark: '单位', legal_per: '李明' }],
  [
    '委托人：禾岸公司\n统一社会信用代码/身份证号码：91330106MA2KXYT83Q\n受托人：明澄律师事务所',
    { name: '禾岸公司', mark: '单位', card_num: '91330106MA2KXYT83Q' },
  ],
  ['杭州海月服饰有限公司\n法定代表人：李明\n电话：0571-88112233', { legal_per: '李明', contact: '0571-88112233' }],
])('never mixes the client with others: %s', (text, client) => {
  const schema = ['getClienttBasicInfo', 'getClientPrivyc'].map((name) => ({ name, fields: [] }))
  expect(fillForm(text, schema, [], [])).toEqual({ getClienttBasicInfo: client && [client] })
})

const haiyueCo = '杭州海月服饰有限公司'
const kunyuan = '宁波鲲远供应链有限公司'
test.each([
  [
    'judgment, which ends with a word on appeals',
    `西湖区人民法院\n民事判决书\n（2026） 浙0106民初12号\n原告：${haiyueCo}\n被告：${kunyuan}\n原告${haiyueCo}与被告${kunyuan}买卖合同纠纷一案，本院${'已经审理。'.repeat(20)}\n如不服本判决，可以递交上诉状。`,
    { getCaseProcessInfo_first: [{ anyou: '买卖合同纠纷', anhao: '（2026）浙0106民初12号', unit_name: '西湖区人民法院' }] },
  ],
  [
    'appeal, which names the first instance and is signed',
    `民事上诉状\n原告：${haiyueCo}\n被告：${kunyuan}\n上诉人因买卖合同纠纷一案，不服西湖区人民法院（2026）浙0106民初12号判决。\n此致\n杭州市中级人民法院\n原告：${haiyueCo}`,
    { getCaseProcessInfo_second: [{ anyou: '买卖合同纠纷', unit_name: '杭州市中级人民法院' }] },
  ],
])('recognises the procedure of a %s', (_, text, procedure) => {
  const fields = ['anyou', 'anhao', 'unit_name', 'c_type'].map((key) => ({ key, type: 'string', description: key, enum: ['原告', '被告'] }))
  const names = ['getCasePrivyc', 'getCaseProcessInfo_first', 'getCaseProcessInfo_second']
  const { getCasePrivyc, _process_detection, ...procedureValues } = fillForm(
    text,
    names.map((name) => ({ name, fields })),
    processes,
    [],
  )
  expect(procedureValues).toEqual(procedure)
  expect(getCasePrivyc).toMatchObject([{ name: haiyueCo }, { name: kunyuan }])
})

test('fills a client and its contacts, each with their own phone number', () => {
  const schema = ['getClienttBasicInfo', 'getClientPrivyc'].map((name) => ({ name, fields: [] }))
  const text = `客户名称：杭州海月服饰有限公司
统一社会信用代码：91330106MA2XXXXXXX
合同起始日期：2026年3月5日
联系人：李华，法务经理
联系电话：13900001111
联系人：王芳
电话：0571-85001234
邮箱：wangfang@example.com`
  expect(fillForm(text, schema, [], [])).toEqual({
    getClienttBasicInfo: [{ name: '杭州海月服饰有限公司', mark: '单位', card_num: '91330106MA2XXXXXXX', c_start_time: '2026-03-05' }],
    getClientPrivyc: [
      { name: '李华', mobile: '13900001111' },
      { name: '王芳', mobile: '0571-85001234', email: 'wangfang@example.com' },
    ],
  })
})

test('fills the client from an engagement contract, not the law firm', () => {
  const schema = ['getClienttBasicInfo', 'getClientPrivyc'].map((name) => ({ name, fields: [] }))
  const text = `甲方（委托人）：杭州海月服饰有限公司
地址：杭州市文三路1号
电话：0571-88881234
甲方联系人：陈晓
乙方（受托人）：明澄律师事务所
邮箱：office@example.com
合同期限自2026年3月1日起至2027年2月28日止。`
  expect(fillForm(text, schema, [], [])).toEqual({
    getClienttBasicInfo: [
      {
        name: '杭州海月服饰有限公司',
        mark: '单位',
        address: '杭州市文三路1号',
        contact: '0571-88881234',
        c_start_time: '2026-03-01',
        c_end_time: '2027-02-28',
      },
    ],
    getClientPrivyc: [{ name: '陈晓' }],
  })
})

test.each([
  ['因与宁波鲲远供应链有限公司买卖合同纠纷一案', '原告', { dsr_type: '单位', name: '宁波鲲远供应链有限公司', c_type: '被告', type: '否' }],
  ['因与王小磊之间的买卖合同纠纷', '原告', { dsr_type: '个人', name: '王小磊', c_type: '被告', type: '否' }],
  ['作为被告，因与王磊买卖合同纠纷一案', '被告', { dsr_type: '个人', name: '王磊', c_type: '原告', type: '否' }],
  ['因王磊诉甲方买卖合同纠纷一案', '被告', { dsr_type: '个人', name: '王磊', c_type: '原告', type: '否' }],
  ['因王磊起诉甲方买卖合同纠纷一案', '被告', { dsr_type: '个人', name: '王磊', c_type: '原告', type: '否' }],
  ['被王磊起诉买卖合同纠纷', '被告', { dsr_type: '个人', name: '王磊', c_type: '原告', type: '否' }],
  ['因被上海海纳有限公司起诉买卖合同纠纷', '被告', { dsr_type: '单位', name: '上海海纳有限公司', c_type: '原告', type: '否' }],
  ['因与被告王磊买卖合同纠纷一案', '原告', { dsr_type: '个人', name: '王磊', c_type: '被告', type: '否' }],
])('fills the case from an engagement contract: 甲方%s', (reason, c_type, other) => {
  const fields = ['anyou', 'c_amount', 'w_fee', 'unit_name'].map((key) => ({ key, type: 'string', description: key }))
  const text = `委托代理合同
甲方（委托人）：杭州海月服饰有限公司
乙方（受托人）：明澄律师事务所
甲方${reason}，委托乙方代理。
一、标的额
本案标的额为人民币486,000元，律师代理费为人民币肆万元整，由杭州市西湖区人民法院管辖。`
  const schema = ['getCaseBasicInfo', 'getCasePrivyc'].map((name) => ({ name, fields }))
  expect(fillForm(text, schema, [], [])).toEqual({
    getCaseBasicInfo: [{ anyou: '买卖合同纠纷', c_amount: 486000, w_fee: 40000, unit_name: '杭州市西湖区人民法院' }],
    getCasePrivyc: [{ dsr_type: '单位', name: '杭州海月服饰有限公司', c_type, type: '是' }, other],
  })
})

test('fills the opponent from an engagement contract, and does not take its number for the court’s', () => {
  const fields = ['anhao', 'anyou'].map((key) => ({ key, type: 'string', description: key }))
  const text = `委托代理合同
合同编号：（2026）明澄字第1108号
（2026）明澄律民代字第1108号
委托人：杭州海月服饰有限公司
对方当事人：宁波海纳服饰有限公司，统一社会信用代码：91330200，法定代表人：王海
地址：宁波市中山路1号
受托人：明澄律师事务所
地址：杭州市运河路88号
甲方因与对方当事人买卖合同纠纷一案，委托乙方代理。`
  const ours = { name: '杭州海月服饰有限公司' }
  const other = { name: '宁波海纳服饰有限公司' }
  const schema = ['getCaseProcessInfo_first', 'getCasePrivyc'].map((name) => ({ name, fields }))
  expect(fillForm(text, schema, processes.slice(0, 1), [])).toEqual({
    getCaseProcessInfo_first: [{ anyou: '买卖合同纠纷' }],
    getCasePrivyc: [
      { ...ours, dsr_type: '单位', c_type: '原告', type: '是' },
      {
        ...other,
        dsr_type: '单位',
        c_type: '被告',
        type: '否',
        card_num: '91330200',
        legal_man: '王海',
        address: '宁波市中山路1号',
      },
    ],
  })
})

const haiyue = { name: '杭州海月服饰有限公司', mark: '单位' }
test.each<[string, string, object, object[]]>([
  [
    'scan without its blanks',
    '甲方：李明\n性别:男民族:汉族\n住址:杭州市西湖区古墩路701号3幢1802室电话:13900001111',
    { name: '李明', mark: '个人', sex: '男', nation: '汉族', address: '杭州市西湖区古墩路701号3幢1802室', contact: '13900001111' },
    [],
  ],
  [
    'with several facts on a line and words that fill their column',
    `甲　　方（委托人）：杭州海月服饰有限公司（以下简称“甲方”）
统一社会信用代码：91330106　　法定代表人：周海月　　职务：董事
联 系 人：李华　　电　　话：13900001111　　邮箱：li_hua@example.com
乙　　方（受托人）：明澄律师事务所（以下简称“乙方”）
联 系 人：陆青　　电　　话：13800002222`,
    { ...haiyue, card_num: '91330106', legal_per: '周海月' },
    [{ name: '李华', mobile: '13900001111', email: 'li_hua@example.com' }],
  ],
  [
    'that describes a person, below the letterhead of the firm',
    `明澄律师事务所　电话：0571-88880000
委托人：林晓峰，男，汉族，1986年5月12日出生，身份证号码：330106198605121234，住杭州市文三路1号。
受委托人：明澄律师事务所
承办律师：沈一帆，联系电话：13800003333`,
    { name: '林晓峰', mark: '个人', sex: '男', nation: '汉族', card_num: '330106198605121234', address: '杭州市文三路1号' },
    [],
  ],
  [
    'that names the people to call in a clause',
    `顾问单位（甲方）：东澜（宁波）机械有限公司
应聘方（乙方）：明澄律师事务所
第一条 乙方指派周敏律师，电话：13800002222。
第二条 甲方指定王芳（电话：13900001111）为联系人；乙方联系人：周敏，电话：13800002222。
第三条 本合同自二〇二六年一月一日起至二〇二六年十二月三十一日止。`,
    { name: '东澜（宁波）机械有限公司', mark: '单位', c_start_time: '2026-01-01', c_end_time: '2026-12-31' },
    [{ name: '王芳', mobile: '13900001111' }],
  ],
  [
    'without colons',
    '甲方\n杭州海月服饰有限公司\n法定代表人 周海月\n联系人 李华 电话 13900001111\n乙方\n明澄律师事务所\n联系人 陆青\n服务期限为2026年3月1日，至2027年2月28日止',
    { ...haiyue, legal_per: '周海月', c_start_time: '2026-03-01', c_end_time: '2027-02-28' },
    [{ name: '李华', mobile: '13900001111' }],
  ],
  [
    'that writes numbers right behind their labels',
    '委托人：李建国，男，汉族，住杭州市莫干山路100号，身份证号330105197503020011，电话13600001111，邮箱 li@example.com。\n受托人：明澄律师事务所，电话13800002222',
    {
      name: '李建国',
      mark: '个人',
      sex: '男',
      nation: '汉族',
      address: '杭州市莫干山路100号',
      card_num: '330105197503020011',
      contact: '13600001111',
    },
    [],
  ],
  [
    'that tells the scope of its business',
    '甲方：杭州海月服饰有限公司\n经营范围：服装制造、销售；货物进出口\n乙方：明澄律师事务所',
    { ...haiyue, description: '服装制造、销售；货物进出口' },
    [],
  ],
  [
    'whose first party is the firm',
    '甲方：明澄律师事务所\n联系人：钱芸\n乙方：\n姓名：王芳\n手机号码：13511113333',
    { name: '王芳', mark: '个人', contact: '13511113333' },
    [],
  ],
  [
    'that only introduces its parties',
    '杭州海月服饰有限公司（以下简称甲方）因运输合同纠纷，委托明澄律师事务所（以下简称乙方）代理。\n一、乙方指派陆青，电话：13800002222。',
    haiyue,
    [],
  ],
])('fills the client from a contract %s', (_, text, client, contacts) => {
  const schema = ['getClienttBasicInfo', 'getClientPrivyc'].map((name) => ({ name, fields: [] }))
  const { getClienttBasicInfo, getClientPrivyc = [] } = fillForm(text, schema, [], [])
  expect([getClienttBasicInfo, getClientPrivyc]).toEqual([[client], contacts])
})

test.each(['', '自2026年3月1日', '自2026年3月1日起', '原告：', '（2026', '起始日期：2026', '委托合同 与', '委托合同 标的额为'])(
  'reads a long text in linear time: "%s…"',
  (begin) => {
    const fields = ['anyou', 'unit_name', 'c_type'].map((key) => ({ key, type: 'string', description: key, enum: ['原告'] }))
    const wholeSchema = ['getCasePrivyc', 'getCaseBasicInfo', 'getCaseProcessInfo_first', 'getClienttBasicInfo', 'getClientPrivyc'].map(
      (name) => ({
        name,
        fields,
      }),
    )
    const read = (text: string) => void fillForm(text, wholeSchema, processes.slice(0, 1), [])
    for (const filler of FILLERS) expect([filler, cpuGrowth(read, begin, filler) < 40]).toEqual([filler, true])
  },
)
