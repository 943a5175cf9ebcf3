import { expect, it } from 'vitest'
import { createApi } from '../client'
import type { Data } from '../table.ts'
import { groups } from '.'

/** What every function sends when it is called with these arguments; `a=1` is a record. */
const requests = `
user.login a=1 -> POST user/login a=1
user.userLogin a=1 -> POST user/login a=1
user.register a=1 -> POST user/register a=1
user.simpleRegister a=1 -> POST user/simpleRegister a=1
user.appLogin a=1 -> POST user/apploginByWx a=1
user.loginByAppleOpenid a=1 -> POST user/loginByAppleOpenid a=1
user.getUser a=1 -> GET user/me a=1
user.putUser a=1 7 -> PUT user/7 a=1
user.setpwd a=1 -> POST user/setpwd a=1
user.getVInfo a=1 -> GET getUserVinfo a=1
user.bindWx a=1 -> POST user/bindWx a=1
user.bindWxapp a=1 -> POST user/bindWxapp a=1
user.getAppVersion 7 -> GET getAppVersion/7
user.spaceList -> GET user/spacelist
user.switchspace a=1 -> POST user/switchspace a=1
user.getPermission a=1 -> GET user/permission a=1
user.sendSms a=1 -> POST sendSms a=1
user.sendUnbindEmailCode -> POST email/unbindMobile
user.sendVerify a=1 -> POST verification a=1
user.checkVerify a=1 7 -> GET verification/7 a=1
user.bindMobile a=1 -> POST user/bindMobile a=1
user.sendActiveEmail -> POST user/sendActiveEmail
case1.list a=1 -> GET lawcases/list a=1
case1.create a=1 -> GET lawcases/create a=1
case1.store a=1 -> POST lawcases a=1
case1.detail 7 -> GET lawcases/7
case1.edit 7 a=1 -> GET lawcases/7/edit a=1
case1.save a=1 7 -> PUT lawcases/7 a=1
case1.save a=1 0 -> POST lawcases a=1
case1.del a=1 -> POST lawcases/batchDelete a=1
case1.getMycases a=1 -> GET getMycases a=1
case1.caseClient a=1 -> GET getMyClient a=1
case1.linkCase a=1 -> GET getLinkCaseByCasecode a=1
case1.getFeeCharts a=1 -> GET finance a=1
case1.caseArea -> GET area
case1.getProcess a=1 -> GET caseProcess a=1
case1.caseProcessList a=1 -> GET caseProcess a=1
case1.caseProcessEdit a=1 -> GET caseProcess/edit a=1
case1.postProcess a=1 -> POST caseProcess a=1
case1.postProcessApply a=1 -> POST caseProcess/apply a=1
case1.putProcess a=1 -> PUT caseProcess a=1
case1.delProcess a=1 -> DELETE caseProcess a=1
case1.getProcessMap a=1 -> GET processes/map a=1
case1.getLaworg a=1 -> GET laworg a=1
case1.getRelatedMembers -> GET user/getRelatedMembers
case1.cfile 7 -> GET cfile/7/download
case1.caseSummary a=1 -> GET analytics/workbench/caseSummary a=1
case1.caseAnalytics a=1 -> GET analytics/v3/case/top a=1
case1.caseSearchName a=1 -> GET lawcasesRepeat a=1
project.list a=1 -> GET project a=1
project.create -> GET project/create
project.detail 7 -> GET project/7
project.edit 7 -> GET project/7/edit
project.save a=1 7 -> PUT project/7 a=1
project.save a=1 0 -> POST project a=1
project.deleted a=1 -> POST project/batchDelete a=1
project.getProjectsLawcase a=1 -> GET getProjectsLawcase a=1
project.getMyProjects a=1 -> GET getMyProjects a=1
project.projectAnalytics a=1 -> GET analytics/v3/project/top a=1
project.projectSearchName a=1 -> GET project/searchName a=1
client.list a=1 -> GET client a=1
client.create -> GET client/create
client.detail 7 -> GET client/7
client.edit 7 -> GET client/7/edit
client.save a=1 7 -> PUT client/7 a=1
client.save a=1 0 -> POST client a=1
client.del a=1 -> POST client/batchDelete a=1
client.getClientsLawcase a=1 -> GET getClientsLawcase a=1
client.getClientsProject a=1 -> GET getClientsProject a=1
client.clientAnalytics a=1 -> GET analytics/v3/client/top a=1
client.clientSearchName a=1 -> GET client/searchName a=1
report.getReportCode a=1 -> GET getReportCode a=1
report.getSignal a=1 -> GET report a=1
report.modify 7 a=1 -> PUT report/7 a=1
guide.guideRecord a=1 -> POST createDemoData a=1
org.createOrg a=1 -> POST createOrg a=1
org.member a=1 -> GET member a=1
lawfirm.look -> GET orgInfo
lawfirm.save a=1 7 -> PUT orgInfo a=1
lawfirm.save a=1 0 -> POST orgInfo a=1
lawfirm.member a=1 -> GET member a=1
lawfirm.addMember a=1 -> POST member a=1
lawfirm.roleAuth a=1 -> GET role a=1
lawfirm.userList a=1 -> GET member a=1
lawfirm.teamLog a=1 -> GET team/log a=1
lawfirm.teamTree -> GET org/tree
lawfirm.editMember a=1 -> PUT member a=1
lawfirm.deleteMember a=1 -> DELETE member a=1
lawfirm.processList -> GET reviewrule
lawfirm.processSave a=1 7 -> PUT reviewrule/7 a=1
lawfirm.processSave a=1 0 -> POST reviewrule a=1
lawfirm.processDetail 7 -> GET reviewrule/7
lawfirm.processDelete 7 -> DELETE reviewrule/7
lawfirm.firmapply a=1 -> GET firmapply a=1
lawfirm.firmapproval a=1 -> GET firmapproval a=1
lawfirm.firmcaseSave a=1 7 -> PUT firmcase/7 a=1
lawfirm.firmcaseSave a=1 0 -> POST firmcase a=1
lawfirm.firmapprovalPass a=1 7 -> PUT firmapproval/7 a=1
lawfirm.firmcaseLook 7 -> GET firmcase/7
lawfirm.firmapprovalLook 7 -> GET firmapproval/7
lawfirm.getFirmcaseCode a=1 -> GET getFirmcaseCode a=1
lawfirm.firmcaseCreate a=1 -> GET firmcase/create a=1
lawfirm.firmcaseEdit 7 -> GET firmcase/7/edit
lawfirm.checkConflict a=1 -> GET checkConflict a=1
lawfirm.firmcaseList a=1 -> GET firmcase a=1
lawfirm.treetList -> GET org/tree
lawfirm.createOrg a=1 -> POST org a=1
lawfirm.editOrg a=1 -> PUT org a=1
lawfirm.getCharge a=1 -> GET charge a=1
lawfirm.saveCharge a=1 -> POST charge a=1
lawfirm.firmcaseDelete 7 -> DELETE firmcase/7
lawfirm.firmPrinvyList a=1 -> GET firmPrinvyList a=1
lawfirm.orgFilters -> GET orgFilters
lawfirm.firmcasedoneStore a=1 -> POST firmcasedone a=1
lawfirm.firmcasedoneShow 7 -> GET firmcasedone/7
lawfirm.firmcasedoneUpdate a=1 7 -> PUT firmcasedone/7 a=1
lawfirm.firmcasedoneDelete 7 -> DELETE firmcasedone/7
lawfirm.firmcasearchiveStore a=1 -> POST firmcasearchive a=1
lawfirm.firmcasearchiveShow 7 -> GET firmcasearchive/7
lawfirm.firmcasearchiveUpdate a=1 7 -> PUT firmcasearchive/7 a=1
lawfirm.firmcasearchiveDelete 7 -> DELETE firmcasearchive/7
lawfirm.deptList a=1 -> GET dept a=1
lawfirm.memberEdit 7 -> GET member/7/edit
lawfirm.memberSave a=1 7 -> PUT member/7 a=1
file.list a=1 -> GET cfile a=1
file.save a=1 7 -> PUT cfile/7 a=1
file.deleted a=1 7 -> DELETE cfile/7 a=1
file.fileDown 7 -> GET cfile/7/download
file.getOssPolicy a=1 -> GET getOssPolicy a=1
file.moveFilesToFolder a=1 -> GET moveFilesToFolder a=1
finance.firmreciept a=1 -> GET firmreciept a=1
finance.create a=1 -> GET firmreciept/create a=1
finance.save a=1 7 -> PUT firmreciept/7 a=1
finance.save a=1 0 -> POST firmreciept a=1
finance.edit 7 -> GET firmreciept/7/edit
finance.deleted 7 -> DELETE firmreciept/7
finance.billList a=1 -> GET firmbill a=1
finance.billLook 7 -> GET firmbill/7
finance.billCreate a=1 -> GET firmbill/create a=1
finance.billSave a=1 7 -> PUT firmbill/7 a=1
finance.billSave a=1 0 -> POST firmbill a=1
finance.billEdit 7 -> GET firmbill/7/edit
finance.billDeleted 7 -> DELETE firmbill/7
finance.FinanceReceipt a=1 -> GET FinanceReceipt a=1
finance.FinanceReceiptDetail a=1 -> GET FinanceReceipt/detail a=1
finance.saveFinanceReceipt id=7 -> PUT FinanceReceipt id=7
finance.saveFinanceReceipt id=0 -> POST FinanceReceipt id=0
finance.delFinanceReceipt a=1 -> DELETE FinanceReceipt a=1
finance.financeSummary a=1 -> GET analytics/workbench/financeSummary a=1
lawfile.lawfileChange a=1 7 -> PUT firmfile/7 a=1
lawfile.lawfileDelete 7 a=1 -> DELETE firmfile/7 a=1
lawfile.firmfile 7 a=1 -> GET firmfile/7/download a=1
lawfile.firmfileList a=1 -> GET firmfile a=1
lawfile.elecsignfile a=1 -> POST elecsignfile a=1
lawfile.elecsignatory 7 -> GET elecsignatory/7
lawfile.putElecsignatory 7 a=1 -> PUT elecsignatory/7 a=1
lawfile.getSignPageUrl a=1 -> GET getSignPageUrl a=1
home.msgList a=1 -> GET message a=1
home.msgRead a=1 -> POST message/cleanAllUnread a=1
home.msgPut 7 a=1 -> PUT message/7 a=1
home.analysisPersonal -> GET analytics/personal
home.rssUrl -> GET calendar/rssUrl
switch1.switchTeam a=1 -> POST switchTeam a=1
address.detention a=1 -> GET detention a=1
calendar.list a=1 -> GET calendar a=1
calendar.search a=1 -> GET calendar/search a=1
card.look -> GET namecard
card.create -> GET namecard/create
card.edit -> GET namecard/edit
card.save a=1 -> POST namecard a=1
card.modify a=1 -> PUT namecard a=1
card.getNcQrcode -> GET getNcQrcode
card.showNameCard a=1 -> GET showNameCard a=1
clcontact.list a=1 -> GET clcontact a=1
clcontact.detail 7 -> GET clcontact/7
clcontact.edit 7 -> GET clcontact/7/edit
clcontact.save a=1 7 -> PUT clcontact/7 a=1
clcontact.save a=1 0 -> POST clcontact a=1
clcontact.deleted a=1 7 -> DELETE clcontact/7 a=1
clcontact.getRelatedMembers a=1 -> GET user/getRelatedMembers a=1
contract.list a=1 -> GET contract a=1
contract.create a=1 -> GET contract/create a=1
contract.edit 7 -> GET contract/7/edit
contract.save a=1 7 -> PUT contract/7 a=1
contract.save a=1 0 -> POST contract a=1
contract.deleted 7 -> DELETE contract/7
document.document a=1 -> GET document a=1
document.documentChange a=1 7 -> PUT document/7 a=1
document.documentDelete a=1 7 -> DELETE document/7 a=1
document.documentDown 7 -> GET document/7/download
document.moveDocumentsToFolder a=1 -> GET moveDocumentsToFolder a=1
execution.list a=1 -> GET execution a=1
execution.create -> GET execution/create
execution.edit 7 -> GET execution/7/edit
execution.save a=1 7 -> PUT execution/7 a=1
execution.save a=1 0 -> POST execution a=1
execution.deleted 7 -> DELETE execution/7
expense.list a=1 -> GET expense a=1
expense.save a=1 7 -> PUT expense/7 a=1
expense.save a=1 0 -> POST expense a=1
expense.edit 7 -> GET expense/7/edit
expense.deleted 7 -> DELETE expense/7
expense.createExpense -> GET expense/create
expense.fundflow a=1 -> GET fundflow a=1
expense.firmexpense a=1 -> GET firmexpense a=1
expense.firmCreate a=1 -> GET firmexpense/create a=1
expense.firmSave a=1 7 -> PUT firmexpense/7 a=1
expense.firmSave a=1 0 -> POST firmexpense a=1
expense.firmEdit 7 -> GET firmexpense/7/edit
expense.firmDelete 7 -> DELETE firmexpense/7
expense.firmLook 7 -> GET firmexpense/7
receivables.list a=1 -> GET receivables a=1
receivables.create -> GET receivables/create
receivables.detail 7 -> GET receivables/detail id=7
receivables.edit 7 -> GET receivables/7/edit
receivables.save a=1 7 -> PUT receivables/7 a=1
receivables.save a=1 0 -> POST receivables a=1
receivables.deleted 7 a=1 -> DELETE receivables/7 a=1
receivables.createReceiverecord -> GET receiverecord/create
receivables.saveReceiverecord a=1 7 -> PUT receiverecord/7 a=1
receivables.saveReceiverecord a=1 0 -> POST receiverecord a=1
receivables.editReceiverecord 7 -> GET receiverecord/7/edit
receivables.deleteReceiverecord 7 a=1 -> DELETE receiverecord/7 a=1
receivables.deleteExpense 7 -> DELETE expense/7
receivables.getReceiverecord a=1 -> GET receiverecord a=1
privyc.list a=1 -> GET privyc a=1
privyc.detail 7 -> GET privyc/7
privyc.edit 7 -> GET privyc/7/edit
privyc.save a=1 7 -> PUT privyc/7 a=1
privyc.save a=1 0 -> POST privyc a=1
privyc.deleted 7 -> DELETE privyc/7
record.list a=1 -> GET record a=1
record.create -> GET record/create
record.getDetail 7 a=1 -> GET record/7 a=1
record.edit 7 -> GET record/7/edit
record.save a=1 7 -> PUT record/7 a=1
record.save a=1 0 -> POST record a=1
record.del 7 a=1 -> DELETE record/7 a=1
record.stageList a=1 -> GET stage a=1
record.clientRecords 7 a=1 -> GET getRecordsByClient/7 a=1
record.addRecordsub a=1 -> POST recordsub a=1
record.editRecordsub a=1 -> PUT recordsub a=1
record.deleteRecordsub a=1 -> DELETE recordsub a=1
stage.list a=1 -> GET stage a=1
stage.save a=1 7 -> PUT stage/7 a=1
stage.save a=1 0 -> POST stage a=1
stage.deleted 7 -> DELETE stage/7
stage.storeStagesBytpl a=1 -> POST storeStagesBytpl a=1
lawprivyc.edit 7 -> GET firmprivyc/7/edit
lawprivyc.save a=1 7 -> PUT firmprivyc/7 a=1
lawprivyc.save a=1 0 -> POST firmprivyc a=1
lawprivyc.deleted 7 -> DELETE firmprivyc/7
folder.folderList a=1 -> GET folder a=1
folder.folderSave a=1 -> POST folder a=1
folder.folderEdit a=1 7 -> PUT folder/7 a=1
folder.folderDelete 7 -> DELETE folder/7
invitation.save a=1 -> POST invitation a=1
invitation.update 7 -> PUT invitation/7
invitation.del 7 -> DELETE invitation/7
invitation.list a=1 -> GET invitations a=1
invoice.list a=1 -> GET invoice a=1
invoice.create a=1 -> GET invoice/create a=1
invoice.edit 7 -> GET invoice/7/edit
invoice.save a=1 7 -> PUT invoice/7 a=1
invoice.save a=1 0 -> POST invoice a=1
invoice.deleted 7 -> DELETE invoice/7
judge.list a=1 -> GET judge a=1
judge.edit 7 -> GET judge/7/edit
judge.store a=1 -> POST judge a=1
judge.change a=1 7 -> PUT judge/7 a=1
judge.deleted 7 -> DELETE judge/7
lawstamp.create -> GET firmstamp/create
lawstamp.save a=1 7 -> PUT firmstamp/7 a=1
lawstamp.save a=1 0 -> POST firmstamp a=1
lawstamp.look 7 -> GET firmstamp/7
lawstamp.edit 7 -> GET firmstamp/7/edit
lawstamp.del 7 -> DELETE firmstamp/7
lawstamp.signList a=1 -> GET elecsignatory a=1
lawstamp.elecsignatory a=1 -> POST elecsignatory a=1
lawstamp.elecfirm -> GET elecfirm
notice.list a=1 -> GET notice a=1
notice.save a=1 7 -> PUT notice/7 a=1
notice.save a=1 0 -> POST notice a=1
notice.look 7 -> GET notice/7
notice.deleted 7 -> DELETE notice/7
payment.list a=1 -> GET firmpayment a=1
payment.create -> GET firmpayment/create
payment.save a=1 7 -> PUT firmpayment/7 a=1
payment.save a=1 0 -> POST firmpayment a=1
payment.look 7 -> GET firmpayment/7
payment.edit 7 -> GET firmpayment/7/edit
payment.deleted 7 -> DELETE firmpayment/7
property.list a=1 -> GET property a=1
property.create a=1 -> GET property/create a=1
property.edit 7 -> GET property/7/edit
property.save a=1 7 -> PUT property/7 a=1
property.save a=1 0 -> POST property a=1
property.deleted 7 -> DELETE property/7
sendSms.sendSms a=1 -> POST sendSms a=1
sendSms.forget a=1 -> POST user/forget a=1
sendSms.checkRepwd a=1 -> POST user/checkRepwd a=1
stagetpl.list a=1 -> GET stagetpl a=1
stagetpl.edit 7 -> GET stagetpl/7/edit
stagetpl.save a=1 7 -> PUT stagetpl/7 a=1
stagetpl.save a=1 0 -> POST stagetpl a=1
stagetpl.deleted 7 -> DELETE stagetpl/7
strategy.list a=1 -> GET strategy a=1
strategy.edit 7 -> GET strategy/7/edit
strategy.save a=1 -> POST strategy a=1
strategy.modify a=1 7 -> PUT strategy/7 a=1
strategy.deleted a=1 7 -> DELETE strategy/7 a=1
team.teamId -> GET team
team.save a=1 -> PUT team a=1
team.userList -> GET team/member
team.rights a=1 7 -> PUT team/member/7 a=1
team.freeze 7 -> DELETE team/member/7
teamcard.look a=1 -> GET teamcard a=1
teamcard.serviceList a=1 -> GET teamservice a=1
teamcard.serviceLook 7 -> GET teamservice/7
teamcard.exampleList a=1 -> GET teamcases a=1
teamcard.exampleLook 7 -> GET teamcases/7
teamcard.cardMemberList a=1 -> GET namecard/team a=1
teamcard.getTeamNcQrcode a=1 -> GET getTeamNcQrcode a=1
trial.list a=1 -> GET trial a=1
trial.create a=1 -> GET trial/create a=1
trial.edit 7 -> GET trial/7/edit
trial.save a=1 7 -> PUT trial/7 a=1
trial.save a=1 0 -> POST trial a=1
trial.deleted 7 -> DELETE trial/7
comment.list a=1 -> GET comment a=1
comment.post a=1 -> POST comment a=1
comment.delete 7 -> DELETE comment/7
comment.memberList a=1 -> GET member a=1
worker.list a=1 -> GET worker a=1
worker.getRelatedMembers a=1 -> GET user/getRelatedMembers a=1
worker.modify a=1 -> POST worker a=1
oplog.resLog a=1 -> GET logs/resLog a=1
process.saveProcess a=1 7 -> PUT firmprocess/7 a=1
process.delProcess 7 -> DELETE firmprocess/7
process.firmProcess 7 -> GET firmprocess/7
ai.aiChatMap -> GET aiChat/map
ai.getAiChat a=1 -> GET aiChat a=1
ai.saveAiChat_2 a=1 -> POST aiChat/2.0 a=1
ai.putAiChat a=1 -> PUT aiChat a=1
ai.getFileContent a=1 -> GET aiChat/getFileContent a=1
ai.getFormDataFromAi a=1 -> POST aiChat/formData/2.0 a=1
ai.patScopes -> GET user/pat/scopes
ai.patCreate a=1 -> POST user/pat a=1
cooperate.buildCooperate a=1 -> POST cooperate/build a=1
cooperate.editCooperate a=1 -> POST cooperate/edit a=1
cooperate.getCooperateInfo a=1 -> GET cooperate/info a=1
cooperate.joinCooperate a=1 -> POST cooperate/join a=1
distribution.list a=1 -> GET receiptDistributions/index a=1
distribution.save receiptDistribution_id=7 -> PUT receiptDistributions receiptDistribution_id=7
distribution.save receiptDistribution_id=0 -> POST receiptDistributions receiptDistribution_id=0
distribution.edit a=1 -> GET receiptDistributions/edit a=1
distribution.deleted a=1 -> DELETE receiptDistributions a=1
distribution.create a=1 -> GET receiptDistributions/create a=1
filters.getFilters a=1 -> GET filters a=1
`
  .trim()
  .split('\n')

const sent: string[] = []
const shown = (data: Data = {}) => Object.entries(data).map(([key, value]) => ` ${key}=${value}`)
const api = createApi(groups, async (verb, path, data) => {
  sent.push(`${verb.toUpperCase()} ${path}${shown(data).join('')}`)
  return { code: 0, msg: '', data: null as never }
})

function argument(text: string) {
  const [key, value] = text.split('=')
  return value ? { [key!]: Number(value) } : Number(text)
}

type Ask = (...args: unknown[]) => unknown

it('sends the listed request for each function, and every function is listed', () => {
  const built: Record<string, Record<string, unknown>> = api
  const functions = new Map(
    Object.entries(built).flatMap(([key, group]) => Object.entries(group).map(([name, ask]) => [`${key}.${name}`, ask as Ask])),
  )
  const received = requests.map((line) => {
    const [call] = line.split(' -> ')
    const [name, ...args] = call!.split(' ')
    sent.length = 0
    // `surplus` must not be sent: no function takes it.
    functions.get(name!)?.(...args.map(argument), { surplus: 1 })
    return `${call} -> ${sent.join()}`
  })
  expect(received).toEqual(requests)
  expect(new Set(functions.keys())).toEqual(new Set(requests.map((line) => line.split(' ')[0])))
})

it('creates without an id, and updates the record "0"', () => {
  sent.length = 0
  api.notice.save({})
  api.notice.save({}, '')
  api.notice.save({}, '0')
  api.distribution.save({})
  expect(sent).toEqual(['POST notice', 'POST notice', 'PUT notice/0', 'POST receiptDistributions'])
})

it('encodes an id, so that it cannot change the path', () => {
  sent.length = 0
  for (const id of ['A-1_b', 'a/b?c=1#d', '$&', '..', '.', '...']) api.case1.edit(id)
  const ids = ['A-1_b', 'a%2Fb%3Fc%3D1%23d', '%24%26', '%252E%252E', '%252E', '...']
  expect(sent).toEqual(ids.map((id) => `GET lawcases/${id}/edit`))
})

it('arguments in the wrong order do not compile', () => {
  // @ts-expect-error the id comes first
  api.home.msgPut({ status: 1 }, 7)
  // @ts-expect-error the data comes first
  api.user.putUser(7, { wxnotify: 1 })
  // @ts-expect-error the data comes first
  api.notice.save(7, {})
  // @ts-expect-error the id stands in the data
  api.distribution.save({}, 7)
  // @ts-expect-error nothing is sent
  api.project.create({})
})
