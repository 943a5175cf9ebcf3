import { answerTo } from '../assistant/answers.ts'
import { replyWithItem } from '../assistant/appointments.ts'
import { type Answer, chatEntries, saveEntry } from '../assistant/conversations.ts'
import type { Case } from '../matters/matters.ts'
import { rightsIn } from '../organisation/spaces.ts'
import { items } from '../schedule/items.ts'
import { formatItemTime } from '../schedule/itemViews.ts'
import { now } from '../time.ts'
import type { DemoFirm } from './people.ts'

/** Yesterday's conversation, with a card of each kind that nobody has rated yet. */
export function seedAssistant({ firm, people }: DemoFirm, { criminalCase }: { criminalCase: Case }) {
  const user = people.陈立!
  const call = { user, org: firm, rights: rightsIn(user, firm), session: 0, data: {}, id: '', site: '' }
  const session_id = crypto.randomUUID()
  const yesterday = now(new Date(Date.now() - 86_400_000)).slice(0, 10)
  const addEntry = (time: string, content: string, answer: Answer) => {
    const entry = saveEntry(call, { session_id, chat_id: `demo${time.replace(':', '')}`, content, file_content: '' }, answer)
    chatEntries.update(entry.id, { created_at: `${yesterday} ${time}:00` })
  }

  const question = '吴某涉嫌职务侵占罪案进展怎么样'
  addEntry('17:40', question, { ...answerTo(call, question, ''), thoughts: '' })
  const visit = items.find({ type: 1, linkid: criminalCase.id, title: '会见，余杭区看守所' })!
  addEntry('17:42', `新建日程：${formatItemTime(visit.htime, visit)} ${visit.title}`, {
    ...replyWithItem(visit, criminalCase.case_name),
    thoughts: '',
  })
}
