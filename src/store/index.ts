import { reactive } from 'vue'
import type { Filing } from '@/domain/approvals/links'
import type { BusinessCard } from '@/domain/cards/cards'
import type { TeamMember } from '@/domain/people/team'
import type { DetentionCentre } from '@/domain/places/detentionCentres'
import type { CalendarEntry } from '@/domain/schedule/entries'
import { storage_prefix } from '@/settings'
import type { CurrentSpace, MatterChoice, PageValues, PermissionLists, Session, Space, UpdateTime } from './types'

/** A record kept from the last run; a damaged one counts as none. */
function readStored<T>(field: string): Partial<T> {
  try {
    const record: unknown = JSON.parse(localStorage.getItem(storage_prefix + field) ?? '{}')
    return record && typeof record === 'object' && !Array.isArray(record) ? record : {}
  } catch {
    return {}
  }
}

const createInitialFields = () => ({
  spaceList: [] as Space[],

  /** The dialog that tells of an ended session is open. */
  hasModel: false,
  /** The installed app is newer than the published one: it is being reviewed. */
  version_audit_status: false,
  /** The answers to the camera notice: 1 agreed, 0 refused. */
  camera_auth: {} as Record<string, 0 | 1>,
  /** The channel through which a new user came. */
  reg_from: '',
  /** The list that the matters tab shows next: 0 cases, 1 projects. Assigned directly. */
  caseIndex: -1,
  /** The schedule pages reload when they are shown. */
  isReturning: true,

  // Heights of the headers that pages draw themselves, in pixels.
  topHeight: 0,
  blankHeight: 0,
  headerHeight: 0,
  gapHeight: 0,

  // Set after a save or a deletion. Only `receivable_update` is watched; all other pages reload whenever they are shown.
  privy_update: '' as UpdateTime,
  linkman_update: '' as UpdateTime,
  judge_update: '' as UpdateTime,
  property_update: '' as UpdateTime,
  area_update: '' as UpdateTime,
  trail_update: '' as UpdateTime,
  execution_update: '' as UpdateTime,
  receivable_update: '' as UpdateTime,
  receivable_record_update: '' as UpdateTime,
  reimbur_update: '' as UpdateTime,
  receipt_update: '' as UpdateTime,
  bill_update: '' as UpdateTime,
  invoice_update: '' as UpdateTime,
  strategyUpdate: '' as UpdateTime,
  stage_update: { update: false },
  fill_update: { update: false },
  announce_update: { update: false },
  expense_update: { update: true as boolean | 'back' },
  baseChange: {} as { change?: boolean },
  baseChange2: {} as { change?: boolean },
  contract_update: '' as boolean | '',

  // Values that one page passes to another. `fileObj` and `pr_typelabel` are never read.
  web_url: '',
  sign: null as string | false | null,
  upFiles: false,
  fileObj: '',
  file_datas: false as string | false,
  base_data: {} as PageValues,
  fresh_data: {} as PageValues,
  cardInfo: {} as Partial<TeamMember>,
  cardPic: {} as Partial<BusinessCard>,
  shareDateData: [] as CalendarEntry[],
  detentionItem: {} as Partial<DetentionCentre>,
  asrTxtStore: '',
  /** The files and settings that belong to the question in `asrTxtStore`. */
  asrMoreStore: {} as PageValues,
  pr_typelabel: '',
  select_group: {} as { link?: MatterChoice[] },
  select_item_2: {} as { link?: MatterChoice },
  linkOptions: [] as Filing[],
  set_link_options_obj: {} as Partial<Filing>,
  set_item: {} as Partial<Filing>,
})

const readPersistedFields = () => ({
  user_info: readStored<Session>('user_info'),
  spaceData: readStored<CurrentSpace>('spaceData'),
  aca: readStored<PermissionLists>('aca'),
})

type PersistedFields = ReturnType<typeof readPersistedFields>
type InitialFields = ReturnType<typeof createInitialFields>
export type State = PersistedFields & InitialFields

/** State shared by pages. They read and watch it, and change it through `commit` and `dispatch`. */
export const state: State = reactive({ ...readPersistedFields(), ...createInitialFields() })

type EmptyValue = null | undefined | false | ''

/** Local storage is written first, so that the field and its copy never disagree. */
const persistingSetter =
  <K extends keyof PersistedFields>(field: K) =>
  (record: PersistedFields[K] | EmptyValue) => {
    if (record) localStorage.setItem(storage_prefix + field, JSON.stringify(record))
    else localStorage.removeItem(storage_prefix + field)
    state[field] = (record || {}) as State[K]
  }

const setter =
  <K extends keyof InitialFields>(field: K) =>
  (value: InitialFields[K]) => {
    state[field] = value as State[K]
  }

/** An empty value resets the field to its start value. */
const resettingSetter =
  <K extends keyof InitialFields>(field: K, createEmpty = () => createInitialFields()[field]) =>
  (value: InitialFields[K] | EmptyValue) => {
    state[field] = (value || createEmpty()) as State[K]
  }

const mutations = {
  SET_USER_INFO: persistingSetter('user_info'),
  SET_SPACE_DATA: persistingSetter('spaceData'),
  SET_ACA: persistingSetter('aca'),
  SET_SPACE_LIST: setter('spaceList'),

  SET_HAS_MODEL: resettingSetter('hasModel'),
  SET_VERSION_AUDIT_STATUS: setter('version_audit_status'),
  SET_CAMERA_AUTH: ({ key, value }: { key: string; value: 0 | 1 }) => {
    state.camera_auth = { ...state.camera_auth, [key]: value }
  },
  SET_REG_FROM: setter('reg_from'),
  SET_IS_RETURNING: setter('isReturning'),

  SET_TOP_HEIGHT: setter('topHeight'),
  SET_BLANK_HEIGHT: setter('blankHeight'),
  SET_HEADER_HEIGHT: setter('headerHeight'),
  SET_GAP_HEIGHT: setter('gapHeight'),

  SET_PRIVY_UPDATE: resettingSetter('privy_update'),
  SET_LINKMAN_UPDATE: resettingSetter('linkman_update'),
  SET_JUDGE_UPDATE: resettingSetter('judge_update'),
  SET_PROPERTY_UPDATE: resettingSetter('property_update'),
  SET_AREA_UPDATE: resettingSetter('area_update'),
  SET_TRAIL_UPDATE: resettingSetter('trail_update'),
  SET_EXECUTION_UPDATE: resettingSetter('execution_update'),
  SET_RECEIVABLE_UPDATE: resettingSetter('receivable_update'),
  SET_RECEIVABLE_RECORD_UPDATE: resettingSetter('receivable_record_update'),
  SET_REIMBUR_UPDATE: resettingSetter('reimbur_update'),
  SET_RECEIPT_UPDATE: resettingSetter('receipt_update'),
  SET_BILL_UPDATE: resettingSetter('bill_update'),
  SET_INVOICE_UPDATE: resettingSetter('invoice_update'),
  SET_STRATEGY_UPDATE: resettingSetter('strategyUpdate'),
  SET_STAGE_UPDATE: resettingSetter('stage_update'),
  SET_FILL_UPDATE: resettingSetter('fill_update'),
  SET_ANNOUNCE_UPDATE: resettingSetter('announce_update'),
  SET_EXPENSE_UPDATE: resettingSetter('expense_update', () => ({ update: false })),
  SET_BASE_CHANGE: resettingSetter('baseChange'),
  SET_BASE_CHANGE2: resettingSetter('baseChange2'),
  SET_CONTRACT_UPDATE: resettingSetter('contract_update'),

  SET_WEB_URL: resettingSetter('web_url'),
  SET_SIGN: resettingSetter('sign', () => false),
  SET_UP_FILES: resettingSetter('upFiles'),
  SET_FILE_OBJ: resettingSetter('fileObj'),
  SET_FILE_DATAS: resettingSetter('file_datas'),
  SET_BASE_DATA: resettingSetter('base_data'),
  SET_FRESH_DATA: resettingSetter('fresh_data'),
  SET_CARD_INFO: resettingSetter('cardInfo'),
  SET_CARD_PIC: resettingSetter('cardPic'),
  SET_SHARE_DATE_DATA: resettingSetter('shareDateData'),
  SET_DETENTION_ITEM: resettingSetter('detentionItem'),
  SET_ASR_TXT_STORE: setter('asrTxtStore'),
  SET_ASR_MORE_STORE: resettingSetter('asrMoreStore'),
  SET_PR_TYPELABEL: setter('pr_typelabel'),
  SET_SELECT_GROUP: resettingSetter('select_group'),
  SET_SELECT_ITEM_2: resettingSetter('select_item_2'),
  SET_LINK_OPTIONS: resettingSetter('linkOptions'),
  SET_LINK_OPTIONS_OBJ: resettingSetter('set_link_options_obj'),
  SET_ITEM: resettingSetter('set_item'),
}

const actions = {
  set_user_info: 'SET_USER_INFO',
  set_space_data: 'SET_SPACE_DATA',
  set_aca: 'SET_ACA',
  SET_SPACE_LIST: 'SET_SPACE_LIST',
  SET_HAS_MODEL: 'SET_HAS_MODEL',
  set_base_data: 'SET_BASE_DATA',
  set_fresh_data: 'SET_FRESH_DATA',
  set_select_group: 'SET_SELECT_GROUP',
  set_select_item_2: 'SET_SELECT_ITEM_2',
  set_item: 'SET_ITEM',
  linkOptions: 'SET_LINK_OPTIONS',
  set_link_options_obj: 'SET_LINK_OPTIONS_OBJ',
} as const

type Mutations = typeof mutations
type Actions = typeof actions

export const commit = <K extends keyof Mutations>(name: K, value: Parameters<Mutations[K]>[0]) => mutations[name](value as never)
export const dispatch = <K extends keyof Actions>(name: K, value: Parameters<Mutations[Actions[K]]>[0]) => commit(actions[name], value)

export const getters = { get_select_group: () => state.select_group }
