import type { Org, User } from './accounts.ts'
import { wholeOrg } from './accounts.ts'
import { rows, table } from './db.ts'
import type { Rights } from './rights.ts'

interface Matter {
  id: number
  org_id: number
  /** Who recorded it. */
  user_id: number
  created_at: string
  updated_at: string
}

export interface Case extends Matter {
  case_code: string
  case_name: string
  /** 1 under way, 2 closed, 3 archived. */
  g_status: number
  /** What is at stake, and the fee; whole fen. */
  c_amount: number
  w_fee: number
}
export interface Project extends Matter {
  pr_code: string
  pr_name: string
  /** Whole fen. */
  funding: number
  end_time: string
}
export interface Client extends Matter {
  code: string
  name: string
  /** The contract's first and last day; a client without them is a prospect. */
  c_start_time: string
  c_end_time: string
}

const common = { org_id: 'integer', user_id: 'integer', created_at: 'text', updated_at: 'text' } as const
export const cases = table<Case>(
  'cases',
  { ...common, case_code: 'text', case_name: 'text', g_status: 'integer', c_amount: 'integer', w_fee: 'integer' },
  ['unique case_code', 'org_id, updated_at'],
)
export const projects = table<Project>('projects', { ...common, pr_code: 'text', pr_name: 'text', funding: 'integer', end_time: 'text' }, [
  'unique pr_code',
  'org_id, updated_at',
])
export const clients = table<Client>('clients', { ...common, code: 'text', name: 'text', c_start_time: 'text', c_end_time: 'text' }, [
  'unique code',
  'org_id, updated_at',
])

/** 1 case, 2 project, 3 client. */
export type MatterType = 1 | 2 | 3

interface Worker {
  id: number
  type: MatterType
  matter_id: number
  user_id: number
  /** The role's number, as the app names it: 6 host of a case … */
  role_id: number
}
export const workers = table<Worker>('workers', { type: 'integer', matter_id: 'integer', user_id: 'integer', role_id: 'integer' }, [
  'type, matter_id',
  'user_id, type',
])

const find = {
  1: (case_code: string) => cases.find({ case_code }),
  2: (pr_code: string) => projects.find({ pr_code }),
  3: (code: string) => clients.find({ code }),
}
const entrances = { 1: 'caseBasic', 2: 'projectBasic', 3: 'clientBasic' }

/** Whoever works on a matter may open it, wherever it is kept; in its own organisation also who sees all its data. */
export function mayOpen(type: MatterType, { id, org_id, user_id }: Matter, user: User, org: Org, rights: Rights): boolean {
  if (user_id === user.id || workers.find({ type, matter_id: id, user_id: user.id })) return true
  return wholeOrg(org).includes(org_id) && rights.may('viewOrgData')
}

const tables = { 1: cases, 2: projects, 3: clients }
const names = { 1: 'cases', 2: 'projects', 3: 'clients' }

/** The ids of a space's matters: those on which the user works, or all. */
export function mattersOf(type: MatterType, user: User, org: Org, all = false): number[] {
  const here = wholeOrg(org)
  const own = 'AND (user_id = ? OR id IN (SELECT matter_id FROM workers WHERE type = ? AND user_id = ?))'
  return rows<{ id: number }>(`SELECT id FROM ${names[type]} WHERE org_id IN (${here.map(() => '?').join()}) ${all ? '' : own}`, [
    ...here,
    ...(all ? [] : [user.id, type, user.id]),
  ]).map(({ id }) => id)
}

const labels = {
  1: ({ case_name: name, case_code: code }: Case) => ({ name, code, word: '案件' }),
  2: ({ pr_name: name, pr_code: code }: Project) => ({ name, code, word: '项目' }),
  3: ({ name, code }: Client) => ({ name, code, word: '客户' }),
}
/** What any kind of matter is called, and its code. */
export function matterLabel(type: MatterType, id: number): { name: string; code: string; word: string } | undefined {
  const matter = tables[type].get(id)
  return matter && (labels[type] as (matter: Matter) => { name: string; code: string; word: string })(matter)
}

export function mayOpenById(type: MatterType, id: number, user: User, org: Org, rights: Rights): boolean {
  const matter = tables[type]?.get(id)
  return Boolean(matter && mayOpen(type, matter, user, org, rights))
}

/** The name in the permission lists that opens this matter's page; none for a stranger. */
export function entranceTo({ link_type, link_id }: { link_type: number; link_id: string }, user: User, org: Org, rights: Rights) {
  const type = (link_type - 1) as MatterType
  const matter = find[type]?.(link_id)
  return matter && mayOpen(type, matter, user, org, rights) ? entrances[type] : undefined
}
