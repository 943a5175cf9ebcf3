/** `children` of a kind of lawsuit or application that has no second level. */
const noSecondLevel = [{ text: '', value: '' }]

export const acceptanceTypes = [
  { text: '财产案件', value: '5', children: noSecondLevel },
  {
    text: '非财产案件',
    value: '5-1',
    children: [
      { text: '离婚案件(涉及财产分割)', value: '1' },
      { text: '离婚案件(不涉及财产分割)', value: '1-1' },
      { text: '侵害姓名权、名称权、肖像权、名誉权、荣誉权以及其他人格权的案件(涉及损害赔偿)', value: '2' },
      { text: ' 侵害姓名权、名称权、肖像权、名营权、荣誉权以及其他人格权的案件(不涉及损害赔偿)', value: '2-1' },
      { text: '其他非财产案件', value: '4' },
    ],
  },
  {
    text: '知识产权案件',
    value: '3-2',
    children: [
      { text: '有争议金额或者价额', value: '3' },
      { text: '没有争议金额或者价额', value: '3-1' },
    ],
  },
  { text: '劳动争议案件', value: '6', children: noSecondLevel },
  {
    text: '行政案件',
    value: '7-1',
    children: [
      { text: '商标、专利、海事行政案件', value: '7' },
      { text: '其他行政案件', value: '8' },
    ],
  },
  { text: '管辖权异议', value: '9', children: noSecondLevel },
]

export const applicationTypes = [
  {
    text: '申请执行',
    value: '1-0',
    children: [
      { text: '有执行金额', value: '1' },
      { text: '没有执行金额', value: '1-1' },
    ],
  },
  {
    text: '申请财产保全',
    value: '2-0',
    children: [
      { text: '涉及财产数额', value: '2' },
      { text: '不涉及财产数额', value: '2-1' },
    ],
  },
  { text: '申请支付令', value: '3', children: noSecondLevel },
  { text: '申请公示催告', value: '4', children: noSecondLevel },
  { text: '申请撤销仲裁裁决或者认定仲裁协议效力', value: '5', children: noSecondLevel },
  { text: '申请破产', value: '6', children: noSecondLevel },
  { text: '申请设立海事赔偿责任限制基金', value: '7', children: noSecondLevel },
  { text: '申请海事强制令', value: '8', children: noSecondLevel },
  { text: '申请船舶优先权催告', value: '9', children: noSecondLevel },
  { text: '申请海事债权登记', value: '10', children: noSecondLevel },
  { text: '申请共同海损理算', value: '11', children: noSecondLevel },
]

/** The texts of a kind's fee rules. `initialFee` stands beside the first rule until a fee has been calculated. */
export interface CourtFeeRules {
  initialFee: string
  rules: string[]
}

const propertyRules: CourtFeeRules = {
  initialFee: '50元',
  rules: [
    '不超过1万元部分,每件交纳50元',
    '超过1万元—10万元，按照2.5%交纳',
    '超过10万元—20万元，按照2%交纳',
    '超过20万元—50万元，按照1.5%交纳',
    '超过50万元—100万元，按照1%交纳',
    '超过100万元—200万元，按照0.9%交纳',
    '超过200万元—500万元，按照0.8%交纳',
    '超过500万元—1000万元，按照0.7%交纳',
    '超过1000万元—2000万元，按照0.6%交纳',
    '超过2000万元以上，按照0.5%交纳',
  ],
}

export const acceptanceRules: Record<string, CourtFeeRules> = {
  '1': { initialFee: '50元-300元', rules: ['财产总额不超过20万元，每件50-300元。', '财产总额超过20万元的部分，按0.5%交纳。'] },
  '1-1': { initialFee: '50元-300元', rules: ['不涉及财产分割，每件交纳50元至300元'] },
  '2': {
    initialFee: '100元-500元',
    rules: [
      '不超过5万元部分，按照每件缴纳100元-500元',
      '涉及损害赔偿金额，超过5万元—10万元，按照1%交纳。',
      '涉及损害赔偿金额，超过10万元，按照0.5%交纳。',
    ],
  },
  '2-1': { initialFee: '100元-500元', rules: ['不涉及损害赔偿，每件交纳100元-500元。'] },
  '3': propertyRules,
  '3-1': { initialFee: '500元-1000元', rules: ['没有争议金额或者价额的，每件交纳500元至1000元。'] },
  '4': { initialFee: '50元-100元', rules: ['每件交纳50-100元。'] },
  '5': propertyRules,
  '6': { initialFee: '10元', rules: ['每件交纳10元。'] },
  '7': { initialFee: '100元', rules: ['商标、专利、海事行政案件，每件交纳100元。'] },
  '8': { initialFee: '50元', rules: ['其他行政案件，每件交纳50元。'] },
  '9': { initialFee: '100元', rules: ['当事人提出案件管辖权异议，异议不成立的，每件交纳50元至100元。'] },
}

export const applicationRules: Record<string, CourtFeeRules> = {
  '1': {
    initialFee: '50元',
    rules: [
      '不超过1万元的，每件交纳50元。',
      '超过1万元至50万元的部分，按照1.5%交纳。',
      '超过50万元至500万元的部分，按照1%交纳',
      '超过500万元至1000万元的部分，按照0.5%交纳',
      '超过1000万元的部分，按照0.1%交纳',
    ],
  },
  '1-1': { initialFee: '50元-500元', rules: ['没有执行金额或者价额的，每件交纳50元至500元。'] },
  '2': {
    initialFee: '30元',
    rules: [
      '不涉及财产数额或财产数额不超过1000元，每件交纳30元。',
      '涉及财产数据，财产数额超过1000元至10万元的部分，按照1%交纳',
      '涉及财产数据，财产数额超过10万元的部分，按照0.5%交纳。',
    ],
  },
  '2-1': { initialFee: '30元', rules: ['不涉及财产数额或财产数额不超过1000元，每件交纳30元。'] },
  '3': propertyRules,
  '4': { initialFee: '100元', rules: ['每件交纳100元'] },
  '5': { initialFee: '400元', rules: ['每件交纳400元。'] },
  '6': propertyRules,
  '7': { initialFee: '1000元-10000元', rules: ['申请设立海事赔偿责任限制基金，每件交纳1000元至1万元。'] },
  '8': { initialFee: '1000元-5000元', rules: ['申请海事强制令，每件交纳1000元至5000元\t。'] },
  '9': { initialFee: '1000元-5000元', rules: ['申请船舶优先权催告，每件交纳1000元至5000元。'] },
  '10': { initialFee: '1000', rules: ['申请海事债权登记，每件交纳1000元。\t'] },
  '11': { initialFee: '1000', rules: ['申请共同海损理算，每件交纳1000元。\t'] },
}
