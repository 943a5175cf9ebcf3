import { amountOf, amountsIn } from './amounts.ts'
import { clientIn, opponentIn } from './clientFill.ts'
import { isUnit, nameIn, valueAt } from './labels.ts'

const unitEndings = '(?:公司|事务所|厂|中心|医院|学校|大学|银行|局|委员会|合作社|店)'
/** A person's name ends where a cause of action begins; nothing else tells them apart. */
const causes =
  '(?:买卖|民间|借款|金融|租赁|房屋|商品房|劳动|劳务|建设|装饰|承揽|加工|运输|货物|公路|仓储|保管|委托|中介|服务|物业|合伙|股权|股东|担保|保证|追偿|保险|票据|离婚|继承|抚养|赡养|婚|侵权|侵害|机动车|交通|医疗|产品|名誉|人格|生命|健康|不当得利|著作权|商标|专利|技术|合同|追索|返还|确认|债权|相邻|土地|赠与|损害|网络|竞业)'
const between = '(?:之间)?(?:发生|产生)?的?'
/** "甲方因与宁波鲲远供应链有限公司、王磊买卖合同纠纷一案", "原告诉被告买卖合同纠纷一案" */
const disputeWithOpponent = new RegExp(
  `[与和诉](?:[原被]告)?(?:对方当事人|对方|((?:[^\\s，。；：、]{2,36}、){0,9}(?:[^\\s，。；：、]{2,36}${unitEndings}|(?!${causes})\\p{Script=Han}{2,4}?(?=${between}${causes})))|(?<=告)(?=${causes}))${between}(\\p{Script=Han}{2,18}纠纷|劳动争议)`,
  'u',
)
const engagementTitle = /(?:委托|代理|辩护|(?:法律|律师)服务|聘请律师)(?:合同|协议)(?!纠纷)|^授权委托书/m
/** "因川香公司诉甲方商标权纠纷一案", "被王磊起诉买卖合同纠纷" */
const suitByOpponent =
  /(?:因|被(?!告|答辩|上诉|申请))([^\s，。；：、因被]{2,36}?)起?诉(?:甲方|委托人|其|(?<=被\1起?诉))(\p{Script=Han}{2,18}纠纷|劳动争议)/u
const clientAsDefendant = /(?<!起)诉(?:甲方|委托人|其)|(?:甲方|委托人)[^，。；\n与和诉]{0,8}被告|[与和]原告/

/** "对方当事人（全称）：王磊", in tables also without a colon, but not "不得为对方当事人 提供服务". */
const opponentLabel = /(?:对方当事人(?: ?[（(][^（）()\n]{0,40}[）)])? ?[:：]|(?<!\S)对方当事人\s)\s?([^\n，。；]+)/

/** The cause and the parties behind "与" or "诉": "原告海月公司与被告鲲远公司买卖合同纠纷一案". */
export function disputeIn(text: string) {
  const [, name, cause] = suitByOpponent.exec(text) ?? disputeWithOpponent.exec(text) ?? []
  const [, statedName = name ?? ''] = opponentLabel.exec(text) ?? []
  const others = statedName.split('、').map(nameIn)
  return { cause, others: others.filter(Boolean) }
}

/** The client and the opponent as parties of a case; empty for other documents. */
export function engagedParties(text: string): Record<string, string>[] {
  // Who has a defender engaged is often a relative of the accused, and no party.
  if (!engagementTitle.test(text) || text.includes('涉嫌')) return []
  const { client } = clientIn(text)
  if (!client.name) return []
  const party = (name: string, c_type: string, type: string, { card_num, address, legal_per, sex }: Record<string, string>) => {
    const details = Object.entries({ card_num, address, legal_man: legal_per, sex }).filter(([, value]) => value)
    return { dsr_type: isUnit(name) ? '单位' : '个人', name, c_type, type, ...Object.fromEntries(details) }
  }
  const [first, second] = stagesEngaged(text)?.[0] === '仲裁' ? ['申请人', '被申请人'] : ['原告', '被告']
  const [ours, theirs] = suitByOpponent.test(text) || clientAsDefendant.test(text) ? [second, first] : [first, second]
  // What the contract tells of an opponent is about the first.
  const opponents = disputeIn(text).others.map((name, at) => party(name, theirs!, '否', at ? {} : opponentIn(text, name)))
  return [party(client.name, ours!, '是', client), ...opponents]
}

const clauseStart = /\n(?=第[\d一二三四五六七八九十]{1,3}条|[一二三四五六七八九十]{1,3}、)/
/** A clause is read only up to these words: powers, fees and disputes about the contract name other stages too. */
const unrelatedPart = /权限|授权(?!委托书)|(?:代理|律师|服务)费|费用|收费|协商不成|争议解决/
/** Stages in which the firm is to act. "不服一审判决" names one that is over, so it does not match. */
const stagePattern = /[一二再]审(?!法院|判决|裁定)|仲裁(?!裁决|委员会)|侦查|审查起诉|行政复议|(?:申请|强制)执行|执行(?=阶段|程序|案件)/g

/** The stages for which the firm is engaged, in the contract's own order; nothing for any other document. */
export function stagesEngaged(text: string): string[] | undefined {
  // Only the beginning is checked: pleadings may mention such a contract further down.
  if (!engagementTitle.test(text.slice(0, 100))) return undefined
  const tasks = text.split(clauseStart).map((clause) => clause.split(unrelatedPart, 1)[0]!)
  return tasks.flatMap((words) => words.match(stagePattern) ?? []).map((stage) => (stage.includes('执行') ? '执行' : stage))
}

/** "律师代理费为人民币40,000元", "支付律师费40,000元" */
export function statedAmount(text: string, labels: string[]): number | undefined {
  for (const { 0: words, index } of text.matchAll(
    new RegExp(`(?:${labels.join('|')})\\s?(?:共计|合计|总计|为|是|约|[:：（(]|人民币|(?=[¥￥]|\\d[\\d,.]*\\s?[\\d万亿元]))`, 'g'),
  )) {
    const [amount] = amountsIn(valueAt(text, index + words.length) ?? '')
    if (amount) return amountOf(amount)
  }
}
