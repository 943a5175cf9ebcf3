import { computed, type InjectionKey, inject, provide, reactive, ref, shallowRef } from 'vue'
import { api, quietly } from '@/api'
import { useForm } from '@/components/form/useForm'
import { saveItem } from '@/components/schedule/changes'
import { modal, navigateBack, type Query, toast } from '@/container'
import { type FormFile, newFileIds } from '@/domain/files/attachments'
import { type MatterType, matterKinds } from '@/domain/matters/matters'
import { type ItemColour, readColour } from '@/domain/schedule/colours'
import { defaultStart, endsTooEarly } from '@/domain/schedule/span'
import { toTimeParts, withTimes } from '@/domain/schedule/timeParts'
import { minutesBetween } from '@/domain/schedule/timeSpent'
import { firmTime, firmToday } from '@/domain/time/clock'
import { dateLabel, plannedLabel } from '@/domain/time/times'
import { isCurrentOrganisation, useOrganisation } from '@/session/organisation'
import { state } from '@/store'
import { filterFormData } from '@/utils'
import { type Colleague, usePeople } from './people'
import { copyToPhone, usePhoneCopy } from './phoneCopy'
import { useRepetition } from './repetition'
import { assistantsIn, type StoredItem, type SubTask, timesIn, useStoredItem } from './storedItem'
import { useTimeSpent } from './timeSpent'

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
  color: undefined as ItemColour | undefined,
})

/** One schedule item on its page: a stored one on one of its days, or a new one. Each block of the page shows and changes a part of it. */
function createItem(query: Query) {
  const isStored = Boolean(query.code)
  const fixedType = (Number(query.type) || 0) as 0 | MatterType

  const form = reactive(blankForm())
  const id = ref(0)
  const may = reactive({ edit: true, comment: true })
  const rcode = ref<string>()
  const timeSpent = useTimeSpent()
  const repetition = useRepetition(form)
  /** The names for the ids of the link. `process` is used for hearings only. */
  const link = reactive({ name: '', stage: '', process: undefined as number | undefined, procedure: '', isOpen: true })
  const isHearing = computed(() => form.type === 1 && form.title.includes('开庭'))
  const files = ref<FormFile[]>([])
  const subTasks = shallowRef<SubTask[]>([])
  const { people, firmMembers, canChooseFromFirm, setPeopleChoices } = usePeople(form)

  if (!isStored) {
    form.title = query.title ?? ''
    form.huser = state.user_info.user?.id ?? 0
    form.type = fixedType
    if (fixedType) Object.assign(form, { linkid: Number(query.linkid) || 0, stage: Number(query.stageValue) || 0 })
    link.stage = query.stageLabel ?? ''
    // The workbench's timer sends both start and end.
    const { dateStart, dateEnd } = query
    if (dateStart && dateEnd) Object.assign(form, { htime: dateStart, endtime: dateEnd })
    else form.htime = defaultStart(query.computedDate, firmTime())
  }
  /** The label of the first day. For a new item without an end, the day chosen in the calendar has the long form unless it is today. */
  const startLabel = (start: string) =>
    (!isStored && !form.endtime && start === query.computedDate && start !== firmToday() ? plannedLabel : dateLabel)(start)

  const { space, enterOrganisation } = useOrganisation(query.org_id)
  /** The organisation that keeps a stored item: its people and matters are on offer. */
  const ownerOrgId = ref<number>()
  let isOwnedBySpace = true
  const setPeople = (colleagues: Colleague[]) =>
    void setPeopleChoices(colleagues, ownerOrgId.value ?? space.value.id, space.value.type === 3 && isOwnedBySpace)

  function fillForm(storedItem: StoredItem) {
    filterFormData(storedItem, form)
    Object.assign(form, { ...timesIn(storedItem), assit: assistantsIn(storedItem), color: readColour(storedItem.color) })
    id.value = storedItem.id
    rcode.value = storedItem.rcode
    ownerOrgId.value = storedItem.org_id
    Object.assign(may, { edit: storedItem.may_edit !== 0, comment: storedItem.may_comment !== 0 })
    timeSpent.set(storedItem.time_cost, 1)
    repetition.fill(storedItem)
    const { linkid_text, pr_name, name } = storedItem.linkid_id_info
    const { stage_name: stage, related_process_id: process, process_text: procedure } = storedItem
    const isOpen = storedItem.may_open_link !== 0
    Object.assign(link, { name: linkid_text ?? pr_name ?? name ?? '', stage, process, procedure, isOpen })
    files.value = storedItem.case_file.map((file) => ({ ...file, is_tem_file: 0 }))
    subTasks.value = storedItem.record_sub
    setPeople(storedItem.teammembers_list)
  }

  /** The fields of the item as a save sends them, with the parts of its times. */
  function getFormData() {
    const { htime: _start, endtime: _end, remind_time: _reminder, ...fields } = form
    const rule = repetition.rule.value
    const file_tem_ids = newFileIds(files.value)
    return {
      ...fields,
      ...toTimeParts(form),
      color: form.color ? JSON.stringify(form.color) : '',
      time_cost: timeSpent.minutes.value,
      fee_cost: form.fee_cost || 0,
      repeat_rule: rule,
      repeat_end_date: rule && form.repeat_end_date,
      ...(file_tem_ids && { file_tem_ids }),
      ...(isHearing.value && link.process && { related_process_id: link.process }),
    }
  }

  const serverItem = useStoredItem(query)
  /** `enterOrganisation` goes to the item's organisation. Links inside the app do not name it: then the answer does. */
  async function loadItem() {
    const isOpening = !id.value
    if (isOpening) await enterOrganisation()
    const answer = await serverItem.load()
    if (answer.code !== 0 || !isOpening) return answer
    const { org_id } = answer.data
    isOwnedBySpace = query.org_id ? await isCurrentOrganisation(org_id) : await enterOrganisation(org_id)
    return answer
  }

  const { load, submit, changes } = useForm(getFormData, ['type', 'linkid'])
  if (isStored) void load(loadItem, fillForm, (storedItem) => ({ assit: assistantsIn(storedItem) }))
  else
    void load(
      () => enterOrganisation().then(() => api.record.create<{ team_lawyers: Colleague[] }>()),
      ({ team_lawyers }) => setPeople(team_lawyers),
    )

  /** Reloads only the sub-tasks: everything else that was typed stays. */
  async function reloadSubTasks() {
    const answer = await quietly(serverItem.fetchItem).catch(() => undefined)
    if (answer?.code === 0) subTasks.value = answer.data.record_sub
  }

  const isCopiedToPhone = usePhoneCopy(isStored)
  const matterWord = computed(() => (form.type ? matterKinds[form.type].word : ''))

  /** Work that lasts all day is not counted. */
  function countTimeSpent() {
    if (form.allday) timeSpent.set(0)
    else if (form.htime && form.endtime) timeSpent.set(minutesBetween(form.htime, form.endtime))
  }
  async function refuseEnd() {
    await modal({ text: '结束时间必须大于办理时间', cancel: false })
    form.endtime = ''
  }
  function send(createdCode?: string) {
    if (form.type && !form.linkid) return void toast(`请选择关联${matterWord.value}`)
    if (form.allday && !form.htime) return void toast('请选择开始时间')
    if (form.allday && !form.endtime) return void toast('请选择结束时间')
    if (endsTooEarly(form)) return void refuseEnd()
    const code = rcode.value ?? createdCode
    if (code) return serverItem.save(code, changes(), toTimeParts(form), repetition.scope.value)
    return saveItem(withTimes(getFormData(), toTimeParts(form)))
  }
  const save = () =>
    submit(send, navigateBack, () => {
      if (isCopiedToPhone.value && form.htime) copyToPhone(form, form.type && link.name ? `关联${matterWord.value}：${link.name}` : '')
    })

  return {
    isStored,
    may,
    fixedType,
    id,
    ownerOrgId,
    space,
    form,
    timeSpent,
    repetition,
    link,
    matterWord,
    isHearing,
    files,
    subTasks,
    people,
    canChooseFromFirm,
    firmMembers,
    isCopiedToPhone,
    reloadSubTasks,
    countTimeSpent,
    refuseEnd,
    startLabel,
    save,
  }
}

type Item = ReturnType<typeof createItem>
const ITEM: InjectionKey<Item> = Symbol('item')

export function openItem(query: Query): Item {
  const item = createItem(query)
  provide(ITEM, item)
  return item
}
export const useItem = () => inject(ITEM)!
