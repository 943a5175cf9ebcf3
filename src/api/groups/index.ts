import { address } from './address'
import { ai } from './ai'
import { calendar } from './calendar'
import { card } from './card'
import { case1 } from './case1'
import { clcontact } from './clcontact'
import { client } from './client'
import { comment } from './comment'
import { contract } from './contract'
import { cooperate } from './cooperate'
import { distribution } from './distribution'
import { document } from './document'
import { execution } from './execution'
import { expense } from './expense'
import { file } from './file'
import { filters } from './filters'
import { finance } from './finance'
import { folder } from './folder'
import { guide } from './guide'
import { home } from './home'
import { invitation } from './invitation'
import { invoice } from './invoice'
import { judge } from './judge'
import { lawfile } from './lawfile'
import { lawfirm } from './lawfirm'
import { lawprivyc } from './lawprivyc'
import { lawstamp } from './lawstamp'
import { notice } from './notice'
import { oplog } from './oplog'
import { org } from './org'
import { payment } from './payment'
import { privyc } from './privyc'
import { process } from './process'
import { project } from './project'
import { property } from './property'
import { receivables } from './receivables'
import { record } from './record'
import { report } from './report'
import { sendSms } from './sendSms'
import { stage } from './stage'
import { stagetpl } from './stagetpl'
import { strategy } from './strategy'
import { switch1 } from './switch1'
import { teamcard } from './teamcard'
import { trial } from './trial'
import { user } from './user'
import { worker } from './worker'

/** Every endpoint table under the key by which pages name it. */
export const groups = {
  user,
  case1,
  project,
  client,
  report,
  guide,
  org,
  lawfirm,
  file,
  finance,
  lawfile,
  home,
  switch1,
  address,
  calendar,
  card,
  clcontact,
  contract,
  document,
  execution,
  expense,
  receivables,
  privyc,
  record,
  stage,
  lawprivyc,
  folder,
  invitation,
  invoice,
  judge,
  lawstamp,
  notice,
  payment,
  property,
  sendSms,
  stagetpl,
  strategy,
  teamcard,
  trial,
  comment,
  worker,
  oplog,
  process,
  ai,
  cooperate,
  distribution,
  filters,
}
