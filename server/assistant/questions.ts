const isQuestion = (question: string) => /什么|哪|几点|吗|有没有/.test(question)
/** "1月5日提醒对方还款，时效怎么算" */
const asksForAdvice = (question: string) => /怎么|如何|多久|是否|能否|能不能/.test(question)
const asksToCreate = (question: string) => /日程|待办/.test(question) && /新建|创建|添加|[建加]一?个|记?[加记录写排][到入进]/.test(question)
/** "明天上午提醒客户带身份证", "明天开庭，提醒客户带身份证", "明天开会提醒一下", but not "法院提醒1月5日前缴费" or "发律师函，提醒对方1月5日前付款". */
const asksForReminder = /(?:^|(?<![信函件息知话])[，,\s])(?:\s|请|麻烦|记得|别忘了|我?要|帮我|[上中下]午|[早晚]上)*提醒|提醒一?下[。！]*$/
/** "写条短信给客户，提醒他明天开庭", but not "明天给客户发个短信，提醒一下". */
const asksForText = /[写拟草编发](?:一?[个份封条段篇]|[微短]信|邮件).*提醒(?!一?下[。！]*$)/
/** Whether the user wants something put into the schedule. `task` is the sentence without its day, if that is not over. */
export const wantsItem = (question: string, task = ''): boolean =>
  !isQuestion(question) &&
  (/(?<![没未]有?)提醒(?:一?下)?我/.test(question) ||
    asksToCreate(question) ||
    (asksForReminder.test(task) && !asksForText.test(question) && !asksForAdvice(question)))

const noReminder = /(?:不用|不要|不必|无需|(?<!特)别)再?提醒我?们?/
export const wantsReminder = (question: string): boolean => question.includes('提醒') && !noReminder.test(question)

/** "提前1小时提醒我": the assistant reminds an hour ahead anyway. */
const usualLead = /提前\s?(?:[1一]\s?个?小时|60\s?分钟)(?=[^，。]{0,2}提醒)/
export const wantsOtherLead = (question: string): boolean =>
  /提前\s?[\d一二两三四五六七八九十半几][^，。]{0,6}提醒/.test(question.replace(usualLead, ''))

const TIME = '(?:[今明后]天|[上下中]午|[早晚]上|[下本这]?个?(?:周|星期|礼拜)|[\\d一二两三四五六七八九十]+\\s?[点时:：月日号])'
const changePatterns = [
  /(?:取消|删)[^，,。取删]*(?:提醒|日程)/,
  /(?:提醒|日程)(?:取消|删[除掉]?)[了吧。！]*$/,
  // After "提醒我" or "日程：" comes the task itself: words like "改到" there may be about another appointment.
  new RegExp(`^(?:(?!提醒我|日程[：:]).)*(?:改|推迟|延期|提前)[到至成为]\\s?${TIME}`),
]
const changeWords = /取消|删[除掉]|推迟|延期|提前|改[到至成为期]/
/** "我想取消明天的会见", "把周例会改到下周一", "明天的会推迟到周五", but not "开发商延期交房". */
const changeRequest = new RegExp(
  `^(?:请|麻烦|你|您|我|想|要|帮忙?|给|替)*(?:取消|删|推迟|把|将)|(?:取消|改期|[到至]\\s?${TIME}[\\d一二三四五六七八九十日天号点时半分上下中午]*)[掉了吧。！]*$`,
)
/** Whether the user wants an appointment or its reminder to go, or to move. */
export const wantsChange = (question: string, task?: string): boolean => {
  if (isQuestion(question) || asksForAdvice(question)) return false
  if (!wantsItem(question, task))
    return (
      changeWords.test(question) &&
      (question.includes('日程') || (changeRequest.test(question) && (task !== undefined || question.includes('提醒'))))
    )
  return changePatterns.some((words) => words.test(question)) || (noReminder.test(question) && !asksToCreate(question))
}

const freeTime = /有(?:空|时间|(?:什么|哪些)?事(?![实故由]))|忙[不吗]/
/** Whether the user asks for all appointments, not only for hearings. */
export const asksForAllItems = (question: string): boolean => /日程|安排/.test(question) || freeTime.test(question)
export const asksAnything = (text: string): boolean =>
  isQuestion(text) || asksForAdvice(text) || asksForAllItems(text) || /谁|多少|是不是|[？?]|^(?:请|帮我)*[查看列]/.test(text)
export const asksForSchedule = (question: string): boolean => asksForAllItems(question) || /开庭|[个场些有]庭(?!外)/.test(question)
/** "我什么时候开庭" */
export const asksWhen = (question: string): boolean =>
  asksForAllItems(question) || /什么时候|[哪几][天号点]|最近|近期|接下来|下次|下一[次个场]/.test(question)

const requestWords =
  /(?:请|麻烦)?(?:你|您)?(?:帮我|给我|替我)?(?:(?:提前)?提醒(?:一下)?我?们?(?:一下)?|新建|创建|添加|[建加](?=一?个[日待])|记?[加记录写排][到入进](?:我的)?日程[表里中]*)|在?(?:一?[个条项])?的?(?:日程|待办)[表里中]*[：:，,\s]*/g
const edgePunctuation = /^[\s，。、；：！？,.;:!?的]+|[\s，。、；：！？,.;:!?的]+$/g

/** The title of an appointment: the sentence without its day and time, and without words like "提醒我". */
export const titleIn = (rest: string): string =>
  rest
    .replace(/^(?:请|麻烦)?(?:你|您)?(?:帮我)?[把将](?=.*记?[加记录写排][到入进])/, '')
    .replace(noReminder, '')
    .replace(usualLead, '')
    .replace(requestWords, '')
    .replace(edgePunctuation, '')

/** Words in questions about a case that are not part of its name. */
const fillers = `
  案件 案子 进展 进度 情况 状态 阶段 怎么样了 怎么样 怎样 如何 到哪一步 到哪步 查一下 查询 查看 查找 看一下 看看 一下 了解 告诉 关于 帮忙 帮我 给我 请问
  什么时候 什么时间 时间 什么 有没有 有哪些 哪些 哪天 哪个 几个 多少 几点 现在 目前 最新 最近一次 最近 近期 接下来 下一次 下次 这个 那个 提醒 日程 安排 新建 创建 添加 加到 记到
  开庭审理 开庭 庭审 会见 会面 见面 开会 立案 准备 提交 递交 整理 联系 跟进 讨论 打电话 证据 材料 案(?=[在的])`
const nameSeparators = new RegExp(`${fillers.trim().split(/\s+/).join('|')}|[\\s，。、；：！？,.;:!?“”"（）()]+`)
const particles = /^[的了把将请查找我和跟与给去在有是要这那个份想]+|[的了吗呢啊吧呀是在有要和跟与里案]+$/g
/** Words for documents and places, which would match many cases. */
const isCommon = (word: string) =>
  /^(?:文件|附件|有?限?公司|合同|协议|起诉状|答辩状|判决书|裁定书|传票|内容|总结|分析|当事人|客户|金额|日期|案号)+$|(?:法院|法庭|检察院|仲裁委|看守所|律所)$/.test(
    word,
  )

/** More words than this are not taken for a name. */
const MAX_NAME_WORDS = 4
export const MAX_NAME_LENGTH = 100

/** "（2026）浙明澄律（商）字第（0407）号" */
const fullCaseNumber = /[（(]\d{4}[）)][^\s，。；、]{1,40}?号/

/** The words of a sentence that are no fillers. */
const wordsWithoutFillers = (sentence: string) => sentence.split(nameSeparators).map((word) => word.replace(particles, ''))
/** Splits at "诉", "与" and the like. */
const splitNames = (words: string[]) =>
  words.flatMap((word) => word.split(/诉(?!讼)|[与和跟对、的]/)).filter((word) => word && !isCommon(word))
export const wordsIn = (sentence: string): string[] => splitNames(wordsWithoutFillers(sentence))

/** Lists of words by which to search for the case: its number, or first the words as they are, then split. */
export function caseNamesIn(sentence: string): string[][] {
  const [number] = fullCaseNumber.exec(sentence) ?? []
  if (number) return [[number]]
  const words = wordsWithoutFillers(sentence).filter((word) => word && !isCommon(word))
  const splitWords = splitNames(words)
  const isName = (names: string[]) =>
    names.join('').length > 1 && names.join('').length <= MAX_NAME_LENGTH && names.length <= MAX_NAME_WORDS
  return [words, ...(splitWords.length > words.length ? [splitWords] : [])].filter(isName)
}
