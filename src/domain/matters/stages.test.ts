import { expect, test } from 'vitest'
import { stageLabel } from './stages'

test.each([
  [1, '阶段一'],
  [10, '阶段十'],
  [11, '阶段十一'],
  [20, '阶段二十'],
  [99, '阶段九十九'],
  [100, '阶段100'],
])('the stage at place %i is called %s', (place, label) => expect(stageLabel(place)).toBe(label))
