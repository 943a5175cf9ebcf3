import { ref, shallowRef } from 'vue'
import { api, type ListPage, quietly } from '@/api'
import { useLatest } from '@/components/list/latest'
import type { Choice } from '@/components/select/choices'
import { type Member, withPeople } from '@/domain/people/mentions'

export interface Colleague extends Member {
  /** 1 active. */
  status: number
}

/** The people who can be chosen for an item. */
export function usePeople(form: { huser: number; assit: number[] }) {
  const people = shallowRef<Member[]>([])
  /** All members of the firm. */
  const firmMembers = useLatest(() => api.lawfirm.userList<ListPage<Member & { org_ids: string }>>({ pageSize: 500 }))
  /** Whether people of the firm's other departments can help. */
  const canChooseFromFirm = ref(false)
  const isSelected = ({ uid }: Member) => uid === form.huser || form.assit.includes(uid)

  /** `ownerOrgId` is the organisation or department that keeps the item. */
  async function setPeopleChoices(colleagues: Colleague[], ownerOrgId: number | undefined, isFirm: boolean) {
    people.value = colleagues.filter(({ uid, status }) => uid > 0 && status === 1)
    canChooseFromFirm.value = isFirm
    if (!isFirm || !(await quietly(firmMembers.load))) return
    const members = firmMembers.data.value!.data
    const departmentMembers = members.filter(({ org_ids }) => org_ids.split(',').includes(String(ownerOrgId)))
    people.value = withPeople(departmentMembers, [...members, ...people.value].filter(isSelected))
  }
  return { people, firmMembers, canChooseFromFirm, setPeopleChoices }
}

export type PersonChoice = Member & Choice
/** People as the choice sheets take them. */
export const choicesOf = (people: Member[]): PersonChoice[] =>
  people.map((person) => ({ ...person, value: person.uid, label: person.real_name }))
