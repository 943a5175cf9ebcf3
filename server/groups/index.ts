import calendar from './calendar.ts'
import case1 from './case1.ts'
import client from './client.ts'
import document from './document.ts'
import file from './file.ts'
import finance from './finance.ts'
import folder from './folder.ts'
import home from './home.ts'
import notice from './notice.ts'
import org from './org.ts'
import project from './project.ts'
import property from './property.ts'
import record from './record.ts'
import sendSms from './sendSms.ts'
import switch1 from './switch1.ts'
import trial from './trial.ts'
import user from './user.ts'

/** What the server answers; requests that are not here are not built yet. */
export const routes = [
  calendar,
  case1,
  client,
  document,
  file,
  finance,
  folder,
  home,
  notice,
  org,
  project,
  property,
  record,
  sendSms,
  switch1,
  trial,
  user,
].flat()
