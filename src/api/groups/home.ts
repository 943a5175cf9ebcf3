import { defineGroup, get, post, put } from '../table.ts'

/** Messages, the user's own counts and the calendar subscription. */
export const home = defineGroup({
  msgList: get('message'),
  msgRead: post('message/cleanAllUnread'),
  msgPut: put('message/:id', 'id data'),
  analysisPersonal: get('analytics/personal', ''),
  rssUrl: get('calendar/rssUrl', ''),
})
