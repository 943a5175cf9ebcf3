import { dateLabel } from '../../src/domain/time/times.ts'
import type { Call } from '../call.ts'
import type { Answer } from './conversations.ts'
import type { When } from './when.ts'

/** A question, with the times that were recognised in it. */
export interface Question {
  call: Call
  text: string
  fileText: string
  when: When
  /** Whether the text is known to name a case; otherwise its words tell. */
  isAboutCase?: boolean
  /** Adds a step to the thoughts that the app can show. */
  note: (step: string) => void
}
export type Reply = Omit<Answer, 'thoughts'>
export const textReply = (text: string): Reply => ({ type: 1, text })

/** The most cases or appointments in an answer. Answers appear piece by piece: a long list would take long. */
export const MAX_POINTS = 5

/** Escapes Markdown signs in a name. */
export const escapeMarkdown = (name: string) => name.replace(/\s+/g, ' ').replace(/[\\`*_[\]<>#|~]/g, '\\$&')

/** A heading with its points. */
export const formatList = (heading: string, points: string[]) => `${heading}：\n${points.map((point) => `- ${point}`).join('；\n')}。`

/** The first ones of a list, and how many more there are. */
export const limitPoints = (points: string[], total: number, unit: string) => [
  ...points.slice(0, MAX_POINTS),
  ...(total > MAX_POINTS ? [`还有${total - MAX_POINTS}${unit}`] : []),
]

export const timeLabel = (time: string) => `${dateLabel(time)} ${time.slice(11)}`.trim()
