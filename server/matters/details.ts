import { caseTypes } from '../../src/domain/matters/caseTypes.ts'
import { clientMarks, clientStates } from '../../src/domain/matters/clients.ts'
import { matterKinds } from '../../src/domain/matters/matters.ts'
import type { MatterInfos } from '../../src/domain/matters/records.ts'
import { caseRequestStates } from '../approvals/caseRequests.ts'
import { filingOf } from '../approvals/filings.ts'
import type { Call } from '../call.ts'
import { inYuan } from '../money/money.ts'
import { readList } from '../readers.ts'
import { matterOf, type OpenedMatter, rightsOn } from './access/door.ts'
import { redactForClients } from './access/redactForClients.ts'
import { caseStates, courtStatusOf } from './cases/caseStates.ts'
import { closingStates } from './forms/caseKinds.ts'
import { definitionsFor } from './forms/customFields.ts'
import { contactsOf } from './handling/contacts.ts'
import { staffText } from './handling/staff.ts'
import { clients, internalCaseNumber, type MatterType, projects } from './matters.ts'

/** The right to change the base data also covers actions without a right of their own. */
export const canEditBase = ({ type, rights }: Pick<OpenedMatter, 'type' | 'rights'>) =>
  rights.may(`edit${matterKinds[type].rightNoun}Basic`)

/** What the details of every kind have in common. */
function commonDetails<K extends MatterType>({ type, matter, rights, home }: OpenedMatter<K>) {
  const { search: _search, custom, custom_tag, ...record } = matter
  const filing = filingOf(type, matter.id)
  return {
    ...inYuan(record),
    ...custom,
    org_type: home.type,
    custom_tag: readList(custom_tag),
    custom_fields: definitionsFor(type, home),
    edit_auth: canEditBase({ type, rights }),
    res_type: type,
    ...(filing && {
      firmcase_info: {
        id: filing.id,
        code: filing.code,
        status: filing.status,
        status_text: filing.status_text,
        la_time: filing.la_time,
        firm_anhao: filing.firm_anhao,
      },
    }),
  }
}

const projectStates = { 1: '进行中', 2: '已结束' }

const toDetails: { [K in MatterType]: (opened: OpenedMatter<K>, requester: Pick<Call, 'user'>) => MatterInfos[K] } = {
  1: (opened) => {
    const { matter } = opened
    const client = clients.get(matter.cl_id ?? 0)
    const project = projects.get(matter.link_pr ?? 0)
    return {
      ...commonDetails(opened),
      c_num: internalCaseNumber(matter),
      type_text: caseTypes[matter.type],
      g_status_text: caseStates[matter.g_status],
      ja_status_text: closingStates[matter.ja_status ?? -1] ?? '',
      ...(client && { link_cl_arr: { cl_name: client.name } }),
      ...(project && { link_pr_arr: { pr_name: project.pr_name } }),
      ...courtStatusOf(matter.id),
      ...caseRequestStates(matter.id),
    }
  },
  2: (opened, { user }) => {
    const { matter } = opened
    const client = clients.get(matter.cl_id ?? 0)
    return {
      ...commonDetails(opened),
      status_text: projectStates[matter.pr_status],
      start_time_text: matter.start_time,
      end_time_text: matter.end_time,
      cl_name: client?.name ?? '',
      // The page links to the client by this code: empty if the user may not open the client.
      cl_code: client && rightsOn(3, client, user) ? client.code : '',
      clcontacts_arr: contactsOf(2, matter.id),
    }
  },
  3: (opened) => ({
    ...commonDetails(opened),
    mark_text: clientMarks[opened.matter.mark],
    type_text: clientStates[opened.matter.type],
    follower_text: staffText(3, opened.matter.id),
  }),
}

/** All details of a matter, including those that clients of the firm must not see. */
export const fullDetailsOf = <K extends MatterType>(opened: OpenedMatter<K>, call: Pick<Call, 'user'>) =>
  toDetails[opened.type](opened, call)

/** A matter as its own pages show it. */
export function detailsFor(call: Call, type: MatterType) {
  const opened = matterOf(call, type, call.id)
  const record = fullDetailsOf(opened, call)
  return type === 3 ? record : redactForClients(opened.rights, type === 1 ? 'case' : 'project', record)
}
