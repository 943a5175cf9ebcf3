import { type ContractCard, contractStates } from '../../../src/domain/matters/contracts.ts'
import { matterKinds } from '../../../src/domain/matters/matters.ts'
import type { Call } from '../../call.ts'
import { registerFileAccess } from '../../files/access.ts'
import { files } from '../../files/files.ts'
import type { User } from '../../people/accounts.ts'
import { type FieldReaders, readDay, readFields, readInteger, readText } from '../../readers.ts'
import { defineTable, queryRows } from '../../storage/db.ts'
import { matterOf, type OpenedMatter, registerMatterRecords, requesterIn, rightsOn } from '../access/door.ts'
import { mattersInSpace } from '../access/scope.ts'
import { cases, clients, type Project, projects } from '../matters.ts'
import { checkMatterOfClient } from './linkedMatters.ts'

/** A contract that the firm has concluded for a project or with a client. */
export interface Contract {
  id: number
  code: string
  /** 2 a project's, 3 a client's. */
  linktype: 2 | 3
  linkid: number
  title: string
  num: string
  part_a: string
  part_b: string
  /** Years of the term, and years of each automatic extension. */
  period: string
  extend_at: string
  /** Linked project and case. For a project's contract `pr_id` is the project itself. */
  pr_id: number
  case_id: number
  sign_at: string
  end_time: string
  status: keyof typeof contractStates
  cp_content: string
  fee_terms: string
}
const CONTRACT_FILES = 5
export const contracts = defineTable<Contract>(
  'contracts',
  {
    code: 'text',
    linktype: 'integer',
    linkid: 'integer',
    title: 'text',
    num: 'text',
    part_a: 'text',
    part_b: 'text',
    period: 'text',
    extend_at: 'text',
    pr_id: 'integer',
    case_id: 'integer',
    sign_at: 'text',
    end_time: 'text',
    status: 'integer',
    cp_content: 'text',
    fee_terms: 'text',
  },
  ['unique code', 'linktype, linkid', 'pr_id'],
)
export const contractOf = registerMatterRecords(contracts, 'linktype', 'linkid', ['casefile', CONTRACT_FILES])
/** Where the pictures of a contract are stored. */
export const picturesOf = ({ id }: Contract) => ({ file_type: 'casefile', linktype: CONTRACT_FILES, linkid: id }) as const

const rightsFor = ({ linktype, linkid }: Contract, user: User) => {
  const owner = (linktype === 2 ? projects : clients).get(linkid)
  return owner && rightsOn(linktype, owner, user)
}
registerFileAccess('casefile', CONTRACT_FILES, (id, user) => {
  const contract = contracts.get(id)
  const rights = contract && rightsFor(contract, user)
  if (!rights || rights.role === 'client') return undefined
  const edit = rights.may(`edit${matterKinds[contract.linktype].rightNoun}Contract`)
  return { add: edit, edit, del: edit }
})

const toContractCard = (contract: Contract): ContractCard => ({
  ...contract,
  status_text: contractStates[contract.status],
  sign_at_text: contract.sign_at,
  end_time_text: contract.end_time,
})

/**
 * The contracts of a client, or those about a project. A client's contract about the project is listed only if the user may open the
 * client. Clients of the firm get an empty list.
 */
export function contractsOf(call: Call): { data: ContractCard[] } {
  const { pr_id, cl_id = '' } = call.data
  const { type, matter, rights } = readInteger(pr_id) ? matterOf(call, 2, pr_id) : matterOf(call, 3, cl_id)
  if (rights.role === 'client') return { data: [] }
  const ownerContracts = contracts.all(type === 2 ? { pr_id: matter.id } : { linktype: 3, linkid: matter.id }, 'ORDER BY id DESC')
  return { data: ownerContracts.filter((it) => it.linktype === type || rightsFor(it, call.user)).map(toContractCard) }
}

/** The projects of a client to which a contract can be linked. */
export function projectsOfClient(call: Call, client: OpenedMatter) {
  const { text, values } = mattersInSpace(2, requesterIn(client, call), true)
  return queryRows<Project>(`SELECT id, pr_name FROM projects WHERE cl_id = ? AND ${text} ORDER BY updated_at DESC LIMIT 1000`, [
    client.matter.id,
    ...values,
  ])
}

/** A contract as its form takes it. The linked project or case may have been deleted. */
export function contractForm(call: Call) {
  const { record, ...owner } = contractOf(call, contracts.find({ code: call.id })?.id ?? 0)
  const project = projects.get(record.pr_id ?? 0)
  const lawcase = cases.get(record.case_id ?? 0)
  return {
    project_arr: record.linktype === 3 ? projectsOfClient(call, owner) : project ? [{ id: project.id, pr_name: project.pr_name }] : [],
    contract_arr: {
      ...toContractCard(record),
      pr_id: project?.id ?? 0,
      case_id: lawcase?.id ?? 0,
      ...(project && { pr_data: { pr_name: project.pr_name } }),
      ...(lawcase && { case_data: { case_name: lawcase.case_name } }),
      file_arr: files
        .all(picturesOf(record))
        .map(({ id, file_name, ext, save_path }) => ({ id, file_name, ext, save_path, is_tem_file: 0 })),
    },
  }
}

const readers: FieldReaders<Omit<Contract, 'id' | 'code' | 'linktype' | 'linkid' | 'pr_id' | 'case_id'>> = {
  title: readText,
  num: readText,
  part_a: readText,
  part_b: readText,
  period: readText,
  extend_at: readText,
  cp_content: readText,
  fee_terms: readText,
  sign_at: readDay,
  end_time: readDay,
  status: (text) => readInteger(text, { from: 1, to: 3 }) as Contract['status'],
}
/** Reads the contract's fields in a request; others are left out. */
export function readContractFields(call: Call, opened: OpenedMatter, previousContract?: Contract): Partial<Contract> {
  const { data } = call
  const fields: Partial<Contract> = readFields(readers, data)
  if (opened.type === 2) return { ...fields, pr_id: opened.matter.id }
  for (const [name, kind] of [
    ['pr_id', 2],
    ['case_id', 1],
  ] as const) {
    const linkedId = readInteger(data[name])
    if (data[name] === undefined || linkedId === (previousContract?.[name] ?? 0)) continue
    fields[name] = checkMatterOfClient(opened, call, kind, linkedId)
  }
  return fields
}
