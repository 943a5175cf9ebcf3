import { expect, test } from 'vitest'
import { withMentions } from './mentions'

const chen = { uid: 3, real_name: '陈立' }
const smith = { uid: 8, real_name: 'Smith, J' }
test.each([
  [[], '请补充证据', ''],
  [[chen], '请补充证据 @陈立', '3'],
  [[chen, smith], '请补充证据 @陈立  @Smith  J', '3,8'],
])('a comment that mentions %j contains their names and sends their ids', (mentioned, content, atuids) => {
  expect(withMentions('请补充证据', mentioned)).toEqual({ content, atuids })
})
