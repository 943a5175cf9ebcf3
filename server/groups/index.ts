import address from './address.ts'
import ai from './ai.ts'
import calendar from './calendar.ts'
import card from './card.ts'
import case1 from './case1.ts'
import clcontact from './clcontact.ts'
import client from './client.ts'
import comment from './comment.ts'
import contract from './contract.ts'
import cooperate from './cooperate.ts'
import distribution from './distribution.ts'
import document from './document.ts'
import execution from './execution.ts'
import expense from './expense.ts'
import file from './file.ts'
import filters from './filters.ts'
import finance from './finance.ts'
import folder from './folder.ts'
import guide from './guide.ts'
import home from './home.ts'
import invitation from './invitation.ts'
import invoice from './invoice.ts'
import judge from './judge.ts'
import lawfile from './lawfile.ts'
import lawfirm from './lawfirm.ts'
import lawprivyc from './lawprivyc.ts'
import lawstamp from './lawstamp.ts'
import notice from './notice.ts'
import oplog from './oplog.ts'
import org from './org.ts'
import payment from './payment.ts'
import privyc from './privyc.ts'
import process from './process.ts'
import project from './project.ts'
import property from './property.ts'
import receivables from './receivables.ts'
import record from './record.ts'
import report from './report.ts'
import sendSms from './sendSms.ts'
import stage from './stage.ts'
import stagetpl from './stagetpl.ts'
import strategy from './strategy.ts'
import switch1 from './switch1.ts'
import team from './team.ts'
import teamcard from './teamcard.ts'
import trial from './trial.ts'
import user from './user.ts'
import worker from './worker.ts'

/** The routes with a handler. All other endpoints answer "功能建设中". */
export const routes = [
  address,
  ai,
  calendar,
  card,
  case1,
  clcontact,
  client,
  comment,
  contract,
  cooperate,
  distribution,
  document,
  execution,
  expense,
  file,
  filters,
  finance,
  folder,
  guide,
  home,
  invitation,
  invoice,
  judge,
  lawfile,
  lawfirm,
  lawprivyc,
  lawstamp,
  notice,
  oplog,
  org,
  payment,
  privyc,
  process,
  project,
  property,
  receivables,
  record,
  report,
  sendSms,
  stage,
  stagetpl,
  strategy,
  switch1,
  team,
  teamcard,
  trial,
  user,
  worker,
].flat()
