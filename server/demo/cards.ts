import { businessCards } from '../cards/businessCards.ts'
import { cardOf, orgCards, orgExamples, orgServices } from '../cards/orgCards.ts'
import { type Org, orgs } from '../organisation/orgs.ts'
import { randomName } from '../storage/secrets.ts'
import type { DemoFirm } from './people.ts'

type Example = [title: string, anyou: string, amount: number, description: string]
type Service = [title: string, description: string, advantage: string, process: string[], examples: number[]]

function addExamplesAndServices({ id: org_id }: Org, examples: Example[], services: Service[]) {
  const exampleIds = examples.map(
    ([title, anyou, amount, description]) => orgExamples.insert({ org_id, code: randomName(), title, anyou, amount, description }).id,
  )
  for (const [title, description, advantage, steps, exampleIndexes] of services) {
    const texts = { title, description, advantage, process: steps.join() }
    orgServices.insert({ org_id, code: randomName(), ...texts, examples: exampleIndexes.map((at) => exampleIds[at]!) })
  }
}

/** The public cards of the firm and of its team, and the people's own. 何晓雨 has none yet. */
export function seedCards({ firm, team, people }: DemoFirm) {
  const address = '杭州市拱墅区运河路88号明澄大厦12层'
  const contact = { contact_man: '钱芸', email: 'office@example.com', telphone: '0571-88000000', mobile: '13800000006', address }
  orgCards.update(cardOf(firm).id, {
    ...contact,
    description:
      '明澄律师事务所成立于杭州，为企业和个人办理商事争议、建设工程、知识产权与劳动人事案件。我们相信好的法律服务从说清楚开始：每个案件都有固定的承办律师，每个节点都有记录，每一笔费用事先约定。律所设诉讼部和非诉部，办案之外也为社区和园区提供公益咨询，让不熟悉法律的人也能听懂自己的案件。',
    field: '商事争议,建设工程,知识产权,劳动人事,刑事辩护',
    language: '中文,英文',
  })
  addExamplesAndServices(
    firm,
    [
      [
        '冷链运输货损索赔',
        '公路货物运输合同纠纷',
        860000,
        '承运途中温控中断，通过车载记录和签收影像固定损失，一审判决支持全部货款及鉴定费用，对方主动履行，未进入执行程序。',
      ],
      ['厂房施工质量争议', '建设工程施工合同纠纷', 2360000, '就地面沉降申请司法鉴定，促成返修与扣款并行的调解方案。'],
      ['商标被仿冒维权', '侵害商标权纠纷', 450000, '先行保全网页证据，三个月内下架全部仿冒链接并获得赔偿。'],
    ],
    [
      [
        '商事诉讼与仲裁',
        '从立案前的证据梳理，到庭审、保全和执行，由同一位律师负责到底，重要节点当天告知客户，所有材料随时可以查阅。',
        '同类案件办理超过三百件，熟悉长三角各地法院的立案和保全要求。',
        ['证据梳理', '方案与报价', '立案保全', '庭审', '执行'],
        [0, 1],
      ],
      [
        '企业常年法律顾问',
        '合同审查、用工制度和应收款管理。',
        '两小时内响应，每季度提交一次风险清单。',
        ['需求访谈', '风险体检', '日常服务', '季度报告'],
        [],
      ],
      ['知识产权保护', '商标、著作权和商业秘密的布局与维权。', '证据保全和平台投诉同步进行。', ['权利核查', '取证', '投诉或起诉'], [2]],
    ],
  )
  orgCards.update(cardOf(team).id, {
    ...contact,
    contact_man: '陆青',
    mobile: '13800000004',
    description: '运河商事团队专注中小企业的合同与回款问题，由三名律师组成，共用一套办案标准。',
    field: '合同纠纷,公司治理',
    language: '中文',
  })
  addExamplesAndServices(
    team,
    [['设备采购款追讨', '买卖合同纠纷', 320000, '诉前调解成功，分三期付清。']],
    [['应收款追讨', '从催告函到执行的全程代理。', '先评估可执行财产，再决定是否起诉。', ['评估', '催告', '诉讼', '执行'], [0]]],
  )

  const firm_name = orgs.get(firm.id)!.name
  const jobs: [name: string, job: string, tags: string][] = [
    ['陈立', '主任律师', '公司商事,争端解决'],
    ['周敏', '合伙人', '建筑工程,房地产,工程、能源与资源,争端解决,国际业务'],
    ['沈一帆', '律师', '知识产权'],
    ['陆青', '律师', '公司商事,税务'],
  ]
  for (const [name, job, tags] of jobs) {
    const { id: user_id, email, mobile, img_path } = people[name]!
    const texts = { name, job, tags, email, address, firm_name, firm_logo: '', img_path: img_path ?? '', telphone: '0571-88000000' }
    // Not everybody gives out a number.
    businessCards.insert({ ...texts, mobile: name === '沈一帆' ? '' : mobile, user_id, code: randomName() })
  }
}
