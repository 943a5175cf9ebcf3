import type { Call } from '../call.ts'
import { type FormFields, findChoice, readDateTime, readPeriod, readRecord } from '../readers.ts'
import { Refusal, refuse } from '../refusal.ts'
import { createItem } from '../schedule/changes.ts'
import { MAX_TITLE_LENGTH } from '../schedule/forms.ts'
import { dayOf } from '../schedule/items.ts'
import { today } from '../schedule/occurrences.ts'
import { runInTransaction } from '../storage/db.ts'
import { now } from '../time.ts'
import { appointmentsBetween, findCaseToLink, replyWithItem } from './appointments.ts'
import { describeCase, findNamedCases, findOwnCases, replyWithCase } from './cases.ts'
import { chatEntries } from './conversations.ts'
import { escapeMarkdown, type Question, type Reply, textReply } from './words.ts'

interface Tool {
  description: string
  /** Its arguments with their meaning. */
  fields: Record<string, string>
  required: string[]
  /** A reply with a card is for the user, any other one for the language model. */
  run: (call: Call, values: FormFields, question: string) => Reply
}

/** The most appointments that the language model reads at once. */
const MAX_APPOINTMENTS = 100

/** The language model's words for a case, such as "吴某 取保候审", as a question of the user. */
const questionAbout = (call: Call, text: string): Question => ({
  call,
  text,
  fileText: '',
  when: { rest: text },
  isAboutCase: true,
  note: () => undefined,
})

/** Reads "2026-12-28 09:30", or "2026-12-28" for 9:00. Refuses what is over: a wrong year would hide an appointment. */
function readComingTime(text = ''): string {
  const isDay = text.length === 10
  const time = readDateTime(isDay ? `${text} 09:00` : text.replace('T', ' '))
  return time && time < (isDay ? today() : now().slice(0, 16)) ? refuse(`${text}已经过去，现在是${now()}`) : time
}

const tools: Record<string, Tool> = {
  add_appointment: {
    description: '在用户的日程中新建一项。用户会直接看到结果。',
    fields: {
      title: `要做的事，不超过${MAX_TITLE_LENGTH}个字，不写时间`,
      start: '开始时间，如“2026-12-28 09:30”；全天的只写日期，如“2026-12-28”',
      end: '结束时间，写法相同；用户没有说就不写',
      reminder: '提醒时间，如“2026-12-28 08:30”；用户要提醒但没说何时，就写开始前一小时；不要提醒就不写',
      case_name: '用户提到的案件的名称、当事人或案号',
    },
    required: ['title', 'start'],
    run(call, { title = '', start = '', end, reminder, case_name }, question) {
      // Without a question only the words of a file can have asked for it.
      if (!question) refuse('用户没有要求新建日程')
      const htime = readComingTime(start) || refuse('缺少开始时间')
      const isWholeDay = start.length === 10
      const [day, at] = [dayOf(htime), isWholeDay ? dayOf(htime) : htime]
      // Some language models repeat their calls, or those of an earlier question.
      if (appointmentsBetween(call, day, day).some((it) => it.at === at && it.title === title)) refuse('日程中已有这一项')
      const linkedCase = findCaseToLink(case_name || title, { ...questionAbout(call, ''), isAboutCase: Boolean(case_name) })
      const form = {
        title,
        content: question,
        htime,
        endtime: readComingTime(end),
        allday: isWholeDay ? '1' : '0',
        remind_time: readComingTime(reminder),
        ...(linkedCase && { type: '1', linkid: String(linkedCase.id) }),
      }
      return replyWithItem(createItem({ ...call, data: form }), linkedCase?.case_name)
    },
  },
  show_case: {
    description: '向用户展示一个案件的卡片：阶段、案号、受理机构和下一安排。用户会直接看到，可以点开案件。',
    fields: { name: '案件的名称、当事人或案号' },
    required: ['name'],
    run: (call, { name = '' }) => replyWithCase(questionAbout(call, name)) ?? refuse('没有找到这个案件'),
  },
  search_cases: {
    description: '读取用户案件的记录，用来回答问题。',
    fields: { words: '案件的名称、当事人或案号；不写就是用户自己的在办案件' },
    required: [],
    run(call, { words }) {
      const { matches, total } = words ? findNamedCases(words, questionAbout(call, '')) : findOwnCases(call)
      return textReply([`共${total}个案件`, ...matches.map((it) => describeCase(call, it))].join('\n\n'))
    },
  },
  read_schedule: {
    description: '读取用户在一段日期内的日程和开庭，用来回答问题。',
    fields: { first: '第一天，如“2026-12-28”', last: '最后一天' },
    required: ['first', 'last'],
    run(call, { first, last }) {
      const { from, to } = readPeriod(first, last)
      const appointments = appointmentsBetween(call, from, to)
      const lines = appointments.slice(0, MAX_APPOINTMENTS).map(({ period, title }) => `${period} ${escapeMarkdown(title)}`)
      return textReply([`共${appointments.length}项`, ...lines].join('\n'))
    },
  },
}

/** The tools as `chat/completions` describes them. */
export const toolDescriptions = Object.entries(tools).map(([name, { description, fields, required }]) => {
  const properties = Object.fromEntries(Object.entries(fields).map(([field, meaning]) => [field, { type: 'string', description: meaning }]))
  return { type: 'function', function: { name, description, parameters: { type: 'object', properties, required } } }
})

/** Runs a tool for a stored question, which keeps the card. The language model can mend what is refused. */
export function runTool(call: Call, entryId: number, name: string, values: string): Reply {
  try {
    return runInTransaction(() => {
      // A question that was sent again has a new entry, and its new answer adds the appointment.
      const entry = chatEntries.get(entryId)
      if (!entry) throw new Error('The question was sent again.')
      const { run } = findChoice(tools, name) ?? refuse('没有这个工具')
      const reply = run(call, readRecord(values), entry.content)
      if (reply.card && entry.type !== 2) chatEntries.update(entryId, { type: reply.type, card: reply.card, answer: reply.text })
      return reply
    })
  } catch (error) {
    if (error instanceof Refusal) return textReply(`错误：${error.message}`)
    throw error
  }
}
