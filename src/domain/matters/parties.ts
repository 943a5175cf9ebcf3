import type { CaseType } from './caseTypes'

interface Role {
  code: number
  name: string
}
const role = (code: number, name: string): Role => ({ code, name })

// The tens digit of a code is the side: 1 claims, 2 answers, 3 takes part.
const civilRoles = [
  role(111, '原告'),
  role(112, '上诉人'),
  role(113, '申请人'),
  role(114, '再审申请人'),
  role(115, '原审原告'),
  role(116, '共同原告'),
  role(117, '申请执行人'),
  role(121, '被告'),
  role(122, '被上诉人'),
  role(123, '被申请人'),
  role(124, '再审被申请人'),
  role(125, '原审被告'),
  role(126, '共同被告'),
  role(127, '被执行人'),
  role(131, '第三人'),
  role(132, '法定代理人'),
  role(133, '委托代理人'),
  role(135, '异议人'),
  role(136, '复议人'),
  role(134, '其他'),
]
const criminalRoles = [
  role(211, '被害人'),
  role(212, '自诉人'),
  role(213, '原告人'),
  role(214, '申诉人'),
  role(215, '公诉人'),
  role(221, '犯罪嫌疑人'),
  role(222, '被告人'),
  role(223, '上诉人'),
  role(224, '原审被告人'),
  role(231, '第三人'),
  role(232, '法定代理人'),
  role(233, '委托代理人'),
  role(234, '其他'),
]

/** The code's first digit tells in which kind of case a party has this role. */
export const roleName = (code: number) => [...civilRoles, ...criminalRoles].find((it) => it.code === code)?.name ?? ''

/** The roles that a party of such a case can have, in the order of the picker. */
export const partyRoles = (type: CaseType) => (type === 4 ? criminalRoles : civilRoles)
/** Without `caseType`, the party's present role tells whether the case is criminal. */
export const rolesFor = (caseType: string | undefined, role: string | number): Role[] =>
  partyRoles(caseType === '4' || (!caseType && String(role).startsWith('2')) ? 4 : 1)
export const defaultRoleCode = (type: CaseType) => partyRoles(type)[0]!.code

export interface Party {
  name: string
  /** 1 a person, 2 a unit. */
  dsr_type: 1 | 2
  /** 1 on the client's side, 2 not. */
  type: 1 | 2
  c_type: number
  card_num: string
  phone: string
  address: string
  legal_man: string
  mark: string
  /** 0 male, 1 female; left out while unknown. */
  sex?: 0 | 1
}
/** A party as the server sends it. */
export interface StoredParty extends Omit<Party, 'sex'> {
  id: number
  c_type_text: string
  sex: 0 | 1 | null
  nation: string
}

/** `Number('')` would be 0, which is male. */
export const sexName = (sex: unknown) => ({ 0: '男', 1: '女' })[String(sex ?? '')] ?? ''

export const newParty = (c_type: number, dsr_type: Party['dsr_type'] = 1): Party => ({
  name: '',
  dsr_type,
  type: 1,
  c_type,
  card_num: '',
  phone: '',
  address: '',
  legal_man: '',
  mark: '',
})
