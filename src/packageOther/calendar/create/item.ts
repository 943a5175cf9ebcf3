import { computed, type InjectionKey, inject, provide, reactive, ref, shallowRef } from 'vue'
import { api, type ListPage, quietly } from '@/api'
import { useForm } from '@/components/form/useForm'
import { useLatest } from '@/components/list/latest'
import { saveItem } from '@/components/schedule/changes'
import type { Choice } from '@/components/select/choices'
import { modal, navigateBack, type Query, toast } from '@/container'
import { type FormFile, newFileIds } from '@/domain/files/attachments'
import { type MatterType, matterKinds } from '@/domain/matters/matters'
import { type Member, withPeople } from '@/domain/people/mentions'
import { type ItemColor, readColor } from '@/domain/schedule/colors'
import { endsTooEarly, startOn } from '@/domain/schedule/span'
import { partsOf, type TimeParts, withTimes } from '@/domain/schedule/timeParts'
import { minutesBetween } from '@/domain/schedule/timeSpent'
import { firmTime, firmToday } from '@/domain/time/clock'
import { dateLabel, plannedLabel, timeText } from '@/domain/time/times'
import { isPresent, useOrganisation } from '@/session/organisation'
import { state } from '@/store'
import { filterFormData } from '@/utils'
import { copyToPhone, useCopying } from './phoneCopy'
import { useRepetition } from './repetition'
import { useTimeSpent } from './timeSpent'

export interface SubTask {
  id: number
  content: string
  /** 1 done. */
  status: 0 | 1
  /** Ids and names of those who do it, joined by commas. */
  host: string
  host_text: string
}
interface Colleague extends Member {
  /** 1 active. */
  status: number
}
interface Stored {
  id: number
  rcode: string
  htime: number
  endtime: number
  time_cost: number
  assit: string
  remind_time: string
  color: string
  repeat_rule: string
  repeat_id: number
  related_process_id: number
  stage_name: string
  /** The user's rights. People who only take part may see neither the matter nor its procedures. */
  may_edit?: 0 | 1
  may_comment?: 0 | 1
  may_open_link?: 0 | 1
  process_text?: string
  /** The organisation that keeps it. */
  org_id: number
  linkid_id_info: { linkid_text?: string; pr_name?: string; name?: string }
  teammembers_list: Colleague[]
  case_file: FormFile[]
  record_sub: SubTask[]
}

const blankForm = () => ({
  title: '',
  content: '',
  type: 0 as 0 | MatterType,
  linkid: 0,
  stage: 0,
  htime: '',
  endtime: '',
  allday: 0 as 0 | 1,
  remind_time: '',
  huser: 0,
  assit: [] as number[],
  fee_cost: '' as string | number,
  hstatus: 0 as 0 | 1,
  is_private: 0 as 0 | 1,
  repeat_end_date: '',
  color: undefined as ItemColor | undefined,
})

const timesIn = ({ htime, endtime }: Stored) => ({ htime: timeText(htime), endtime: timeText(endtime) })
const assistantsIn = ({ assit }: Stored) => assit.split(',').filter(Boolean).map(Number)

/** One schedule item on its page: a stored one on one of its days, or a new one. Each block of the page shows and changes a part of it. */
function itemOf(query: Query) {
  const isStored = Boolean(query.code)
  const day = (query.repeat_modify_date ?? '').replaceAll('/', '-')
  const fixedType = (Number(query.type) || 0) as 0 | MatterType

  const form = reactive(blankForm())
  const id = ref(0)
  const may = reactive({ edit: true, comment: true })
  const rcode = ref<string>()
  const spent = useTimeSpent()
  const repetition = useRepetition(form)
  /** The names for the ids of the link. `process` is used for hearings only. */
  const link = reactive({ name: '', stage: '', process: undefined as number | undefined, procedure: '', isOpen: true })
  const isHearing = computed(() => form.type === 1 && form.title.includes('开庭'))
  const files = ref<FormFile[]>([])
  const subTasks = shallowRef<SubTask[]>([])
  /** `people` can be chosen for the item; `firm` loads all members of the firm. */
  const people = shallowRef<Member[]>([])
  const firm = useLatest(() => api.lawfirm.userList<ListPage<Member & { org_ids: string }>>({ pageSize: 500 }))

  if (!isStored) {
    form.title = query.title ?? ''
    form.huser = state.user_info.user?.id ?? 0
    form.type = fixedType
    if (fixedType) Object.assign(form, { linkid: Number(query.linkid) || 0, stage: Number(query.stageValue) || 0 })
    link.stage = query.stageLabel ?? ''
    // The workbench's timer sends both start and end.
    const { dateStart, dateEnd } = query
    if (dateStart && dateEnd) Object.assign(form, { htime: dateStart, endtime: dateEnd })
    else form.htime = startOn(query.computedDate, firmTime())
  }
  /** The label of the first day. For a new item, the day chosen in the calendar has the long form unless it is today. */
  const startLabel = (start: string) =>
    (!isStored && start === query.computedDate && start !== firmToday() ? plannedLabel : dateLabel)(start)

  const { space, arrive } = useOrganisation(query.org_id)
  /** The organisation that keeps a stored item: its people and matters are on offer. */
  const keeper = ref<number>()
  /** Whether people of the firm's other departments can help. They cannot if another organisation keeps the item. */
  const inFirm = ref(false)
  let isKeptHere = true
  const isChosen = ({ uid }: Member) => uid === form.huser || form.assit.includes(uid)
  async function offer(colleagues: Colleague[]) {
    people.value = colleagues.filter(({ uid, status }) => uid > 0 && status === 1)
    inFirm.value = space.value.type === 3 && isKeptHere
    if (!inFirm.value || !(await quietly(firm.load))) return
    const members = firm.data.value!.data
    const place = String(keeper.value ?? space.value.id)
    const here = members.filter(({ org_ids }) => org_ids.split(',').includes(place))
    people.value = withPeople(here, [...members, ...people.value].filter(isChosen))
  }

  function show(stored: Stored) {
    filterFormData(stored, form)
    Object.assign(form, {
      ...timesIn(stored),
      assit: assistantsIn(stored),
      color: readColor(stored.color),
    })
    id.value = stored.id
    rcode.value = stored.rcode
    keeper.value = stored.org_id
    Object.assign(may, { edit: stored.may_edit !== 0, comment: stored.may_comment !== 0 })
    spent.set(stored.time_cost, 1)
    repetition.fill(stored)
    const { linkid_text, pr_name, name } = stored.linkid_id_info
    const { stage_name: stage, related_process_id: process, process_text: procedure } = stored
    const isOpen = stored.may_open_link !== 0
    Object.assign(link, { name: linkid_text ?? pr_name ?? name ?? '', stage, process, procedure, isOpen })
    files.value = stored.case_file.map((file) => ({ ...file, is_tem_file: 0 }))
    subTasks.value = stored.record_sub
    void offer(stored.teammembers_list)
  }

  /** The fields of the item as a save sends them, with the parts of its times. */
  function entered() {
    const { htime: _start, endtime: _end, remind_time: _reminder, ...fields } = form
    const rule = repetition.rule.value
    const file_tem_ids = newFileIds(files.value)
    return {
      ...fields,
      ...partsOf(form),
      color: form.color ? JSON.stringify(form.color) : '',
      time_cost: spent.minutes.value,
      fee_cost: form.fee_cost || 0,
      repeat_rule: rule,
      repeat_end_date: rule && form.repeat_end_date,
      ...(file_tem_ids && { file_tem_ids }),
      ...(isHearing.value && link.process && { related_process_id: link.process }),
    }
  }

  /** The day on which the series shows here. */
  let shownDay = day
  /** A save of several days that got no answer. */
  let unanswered: Record<string, unknown> | undefined
  /** The times on the server: a colleague may have moved the item since it was shown. */
  let latest: TimeParts | undefined
  const ask = () => api.record.getDetail<Stored>(query.code!, { repeat_modify_date: shownDay })
  async function askForAll() {
    const isOpening = !latest
    if (isOpening) await arrive()
    if (unanswered) await repeatSave(unanswered)
    const answer = await ask()
    if (answer.code !== 0) return answer
    const { data } = answer
    // Links inside the app do not name the item's organisation.
    if (isOpening) isKeptHere = query.org_id ? await isPresent(data.org_id) : await arrive(data.org_id)
    latest = partsOf({ ...data, ...timesIn(data) })
    return { ...answer, data: { ...data, ...latest } }
  }
  /** The lost save may have moved the series. Sent again as it was, it counts once, and later changes start from there. */
  async function repeatSave(lost: Record<string, unknown>) {
    const { code } = await saveItem({ ...lost }, rcode.value)
    unanswered = undefined
    if (code === 0 && lost.htime) shownDay = String(lost.htime).slice(0, 10)
  }

  const { load, submit, changes } = useForm(entered, ['type', 'linkid'])
  if (isStored) void load(askForAll, show, (stored) => ({ assit: assistantsIn(stored) }))
  else
    void load(
      () => arrive().then(() => api.record.create<{ team_lawyers: Colleague[] }>()),
      ({ team_lawyers }) => void offer(team_lawyers),
    )

  /** Reloads only the sub-tasks: everything else that was typed stays. */
  async function reloadSubTasks() {
    const answer = await quietly(ask).catch(() => undefined)
    if (answer?.code === 0) subTasks.value = answer.data.record_sub
  }

  const copies = useCopying(isStored)
  const word = computed(() => (form.type ? matterKinds[form.type].word : ''))

  /** Work that lasts all day is not counted. */
  function countSpent() {
    if (form.allday) spent.set(0)
    else if (form.htime && form.endtime) spent.set(minutesBetween(form.htime, form.endtime))
  }
  async function refuseEnd() {
    await modal({ text: '结束时间必须大于办理时间', cancel: false })
    form.endtime = ''
  }
  async function saveStored(code: string) {
    const scope = repetition.scope.value
    const reach = scope && { repeat_modify_type: scope, repeat_modify_date: shownDay }
    const data = { ...withTimes(changes(), latest ?? partsOf(form)), ...reach }
    unanswered = scope && scope > 1 ? data : undefined
    const answer = await saveItem({ ...data }, code)
    unanswered = undefined
    return answer
  }
  function send(made?: string) {
    if (form.type && !form.linkid) return void toast(`请选择关联${word.value}`)
    if (form.allday && !form.htime) return void toast('请选择开始时间')
    if (form.allday && !form.endtime) return void toast('请选择结束时间')
    if (endsTooEarly(form)) return void refuseEnd()
    const code = rcode.value ?? made
    return code ? saveStored(code) : saveItem(withTimes(entered(), partsOf(form)))
  }
  const save = () =>
    submit(send, navigateBack, () => {
      if (copies.value && form.htime) copyToPhone(form, form.type && link.name ? `关联${word.value}：${link.name}` : '')
    })

  return {
    ...{ isStored, may, fixedType, id, keeper, space, form, spent, repetition, link },
    ...{ word, isHearing, files, subTasks, people, inFirm, firm, copies },
    ...{ reloadSubTasks, countSpent, refuseEnd, startLabel, save },
  }
}

type Item = ReturnType<typeof itemOf>
const ITEM: InjectionKey<Item> = Symbol('item')

export function openItem(query: Query): Item {
  const item = itemOf(query)
  provide(ITEM, item)
  return item
}
export const useItem = () => inject(ITEM)!

/** People as the choice sheets take them. */
export const choicesOf = (people: Member[]): PersonChoice[] =>
  people.map((person) => ({ ...person, value: person.uid, label: person.real_name }))
export type PersonChoice = Member & Choice
