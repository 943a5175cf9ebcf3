import { describe, expect, test } from 'vitest'
import { cpuGrowth, FILLERS } from '../testing.ts'
import { factsIn } from './facts.ts'
import { caseNamesIn, titleIn, wantsChange, wantsItem, wantsOtherLead } from './questions.ts'
import { namesOtherDay, whenIn } from './when.ts'

/** A Wednesday. */
const TODAY = '2026-12-23'

describe('the days that a question names', () => {
  test.each([
    ['今天', '2026-12-23'],
    ['明早九点', '2026-12-24'],
    ['大后天', '2026-12-26'],
    ['周三', '2026-12-23'],
    ['周一', '2026-12-28'],
    ['本周一', '2026-12-21'],
    ['下周三', '2026-12-30'],
    ['下个星期天', '2027-01-03'],
    ['3月5日', '2027-03-05'],
    ['十二月二十号', '2026-12-20'],
    ['明年12月20日', '2027-12-20'],
    ['今年3月5号', '2026-03-05'],
    ['2026-03-05', '2026-03-05'],
    ['2027年3月5日', '2027-03-05'],
    ['5号', '2027-01-05'],
    ['下个月10号', '2027-01-10'],
    ['30日', '2026-12-30'],
    ['三天后', '2026-12-26'],
    ['2027年2月30日', undefined],
    ['（2026）浙0106民初12号', undefined],
    ['3号法庭', undefined],
    ['尽快', undefined],
  ])('are one or none in "%s"', (text, day) => expect(whenIn(text, TODAY).days).toEqual(day && [day, day]))

  test.each([
    ['本周', '2026-12-21', '2026-12-27'],
    ['下个星期', '2026-12-28', '2027-01-03'],
    ['本周日程', '2026-12-21', '2026-12-27'],
    ['周末', '2026-12-26', '2026-12-27'],
    ['下周一到周三', '2026-12-28', '2026-12-30'],
    ['1月5-7日', '2027-01-05', '2027-01-07'],
    ['明天上午9点到后天', '2026-12-24', '2026-12-25'],
    ['12月21日到22日', '2026-12-21', '2026-12-22'],
  ])('are several in "%s"', (text, ...days) => expect(whenIn(text, TODAY).days).toEqual(days))
})

test.each([
  ['上午9点', '09:00'],
  ['下午三点半', '15:30'],
  ['15:30', '15:30'],
  ['三点', '15:00'],
  ['03:00', '03:00'],
  ['十点一刻', '10:15'],
  ['晚上8点20', '20:20'],
  ['中午12点', '12:00'],
  ['中午一点', '13:00'],
  ['晚上12点', '23:59'],
  ['下午2点5分', '14:05'],
  ['上午10点到2点', '10:00', '14:00'],
  ['下午3点至5点半', '15:00', '17:30'],
  ['下午3点2号法庭', '15:00'],
  ['25:00', undefined],
  ['有时间时', undefined],
])('the time in a question is recognised: %s', (text, time, end?: string) => {
  const when = whenIn(text, TODAY)
  expect([when.time, when.endTime]).toEqual([time, end])
})

test.each([
  ['提醒我明天下午三点开庭', '开庭'],
  ['把后天上午10点和张三会面加到日程', '和张三会面'],
  ['新建日程：明天上午9点 会见林晓峰', '会见林晓峰'],
  ['帮我添加一个下周三的日程，去法院立案', '去法院立案'],
  ['请提醒我周五前提交答辩状。', '提交答辩状'],
  ['提醒我明天前往看守所', '前往看守所'],
  ['12月24日14:00到16:00开庭，记到日程里', '开庭'],
  ['提醒我今晚8点前把合同发给客户', '把合同发给客户'],
  ['12月25日（周五）下午2点在律所和禾岸家居开会，加到日程', '在律所和禾岸家居开会'],
  ['提醒我下周三（12月30日）开庭', '开庭'],
  ['创建明天的日程：整理卷宗', '整理卷宗'],
  ['明天提醒我', ''],
  ['明天下午两点开庭，提前 1 小时提醒我', '开庭'],
  ['明天下午两点开庭，提前60分钟提醒我', '开庭'],
  ['提醒我明天取消酒店预订', '取消酒店预订'],
  ['明天下午两点开庭，加到日程，不用提醒', '开庭'],
  ['提醒我明天通知当事人开庭改到下周三', '通知当事人开庭改到下周三'],
])('%s adds a schedule item with the title "%s"', (question, title) => {
  expect([wantsItem(question), wantsChange(question)]).toEqual([true, false])
  expect(titleIn(whenIn(question, TODAY).rest)).toBe(title)
})

test.each([
  ['提前 30 分钟提醒我', true],
  ['提前半天提醒我', true],
  ['提前1小时30分钟提醒我', true],
  ['提前一个小时给我提醒', false],
  ['提前联系法官提醒我', false],
])('"%s" wants another reminder than an hour ahead: %s', (question, wants) => expect(wantsOtherLead(question)).toBe(wants))

test.each([
  ['周三周五去法院', true],
  ['和后天下午去法院', true],
  ['开会，后天也要开会', true],
  ['准备下周三的开庭', false],
  ['周四开会', false],
])('"%s" names another day than tomorrow: %s', (task, names) => expect(namesOtherDay(task, '2026-12-24', TODAY)).toBe(names))

test.each(['明天有什么日程', '有没有提醒', '日程里哪天开庭', '明天的安排'])('%s adds no schedule item', (question) =>
  expect(wantsItem(question)).toBe(false),
)

test.each([
  ['禾岸家居诉鲲远物流案进展怎么样', [['禾岸家居诉鲲远物流'], ['禾岸家居', '鲲远物流']]],
  ['查一下林晓峰的案子', [['林晓峰']]],
  ['（2026）浙0106民初1234号下周开庭吗', [['（2026）浙0106民初1234号']]],
  ['明天有什么安排', []],
  ['案件进展', []],
  ['林晓峰案在西湖法院开庭吗', [['林晓峰']]],
  ['看看这份合同', []],
])('%s names a case by %j', (question, names) => expect(caseNamesIn(whenIn(question, TODAY).rest)).toEqual(names))

describe('the facts in a document', () => {
  test.each([
    ['案号', '（2026）浙0106民初12号、( 2026 ) 浙01民终88号，即（2026）浙0106民初12号', ['（2026）浙0106民初12号', '(2026)浙01民终88号']],
    ['法院', '原告诉至杭州市西湖区人民法院，后由于都县人民法院审理', ['杭州市西湖区人民法院', '于都县人民法院']],
    ['当事人', '原告：林晓峰，男\n被告（反诉原告）：云栈科技有限公司\n备注：无', ['原告林晓峰', '被告云栈科技有限公司']],
    ['日期', '2026年3月5日签订，2026-03-05生效，电话0571-2026-1', ['2026-03-05']],
    ['日期', '签订于二〇二六年三月五日，出生日期：1986-05-12，1980年1月1日生，2026年3月6日生效', ['2026-03-05', '2026-03-06']],
    ['金额', '律师费￥3,500.50，货款人民币壹拾万元整（￥100,000.00），另付贰仟元', ['￥3,500.50', '壹拾万元', '贰仟元']],
    ['金额', '货款1,286,500.00元、2.5 万元，共3项', ['1,286,500.00元', '2.5万元']],
  ])('include the %s', (kind, text, found) => expect(factsIn(text)[kind]).toEqual(found))

  test.each(FILLERS)('are found in linear time, also in a text filled with "%s"', (filler) =>
    expect(cpuGrowth(factsIn, '（2026年', filler)).toBeLessThan(40),
  )
})
