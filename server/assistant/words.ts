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
  /** Adds a step to the thoughts that the app can show. */
  note: (step: string) => void
}
export type Reply = Omit<Answer, 'thoughts'>
export const said = (text: string): Reply => ({ type: 1, text })

/** The most cases or appointments in an answer. Answers appear piece by piece: a long list would take long. */
export const TOLD = 5

/** Escapes Markdown signs in a name. */
export const plain = (name: string) => name.replace(/\s+/g, ' ').replace(/[\\`*_[\]<>#|~]/g, '\\$&')

/** A heading with its points. */
export const listed = (heading: string, points: string[]) => `${heading}：\n${points.map((point) => `- ${point}`).join('；\n')}。`

/** The first ones of a list, and how many more there are. */
export const firstOf = (points: string[], all: number, unit: string) => [
  ...points.slice(0, TOLD),
  ...(all > TOLD ? [`还有${all - TOLD}${unit}`] : []),
]

export const timeLabel = (time: string) => `${dateLabel(time)} ${time.slice(11)}`.trim()
