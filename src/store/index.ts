import { reactive } from 'vue'
import type { Filing } from '@/domain/approvals/links'
import type { BusinessCard } from '@/domain/cards/cards'
import type { TeamMember } from '@/domain/people/team'
import type { DetentionCentre } from '@/domain/places/detentionCentres'
import type { CalendarEntry } from '@/domain/schedule/entries'
import { storage_prefix } from '@/settings'
import type { CurrentSpace, Handed, OwnMatter, PermissionLists, Session, Space, Stamp } from './types'

/** A record kept from the last run; a damaged one counts as none. */
function kept<T>(field: string): Partial<T> {
  try {
    const record: unknown = JSON.parse(localStorage.getItem(storage_prefix + field) ?? '{}')
    return record && typeof record === 'object' && !Array.isArray(record) ? record : {}
  } catch {
    return {}
  }
}

const starting = () => ({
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
  privy_update: '' as Stamp,
  linkman_update: '' as Stamp,
  judge_update: '' as Stamp,
  property_update: '' as Stamp,
  area_update: '' as Stamp,
  trail_update: '' as Stamp,
  execution_update: '' as Stamp,
  receivable_update: '' as Stamp,
  receivable_record_update: '' as Stamp,
  reimbur_update: '' as Stamp,
  receipt_update: '' as Stamp,
  bill_update: '' as Stamp,
  invoice_update: '' as Stamp,
  strategyUpdate: '' as Stamp,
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
  base_data: {} as Handed,
  fresh_data: {} as Handed,
  cardInfo: {} as Partial<TeamMember>,
  cardPic: {} as Partial<BusinessCard>,
  shareDateData: [] as CalendarEntry[],
  detentionItem: {} as Partial<DetentionCentre>,
  asrTxtStore: '',
  /** The files and settings that belong to the question in `asrTxtStore`. */
  asrMoreStore: {} as Handed,
  pr_typelabel: '',
  select_group: {} as { link?: OwnMatter[] },
  select_item_2: {} as { link?: OwnMatter },
  linkOptions: [] as Filing[],
  set_link_options_obj: {} as Partial<Filing>,
  set_item: {} as Partial<Filing>,
})

const persisted = () => ({
  user_info: kept<Session>('user_info'),
  spaceData: kept<CurrentSpace>('spaceData'),
  aca: kept<PermissionLists>('aca'),
})

type Persisted = ReturnType<typeof persisted>
type Fields = ReturnType<typeof starting>
export type State = Persisted & Fields

/** State shared by pages. They read and watch it, and change it through `commit` and `dispatch`. */
export const state: State = reactive({ ...persisted(), ...starting() })

type Cleared = null | undefined | false | ''

/** Local storage is written first, so that the field and its copy never disagree. */
const persist =
  <K extends keyof Persisted>(field: K) =>
  (record: Persisted[K] | Cleared) => {
    if (record) localStorage.setItem(storage_prefix + field, JSON.stringify(record))
    else localStorage.removeItem(storage_prefix + field)
    state[field] = (record || {}) as State[K]
  }

const put =
  <K extends keyof Fields>(field: K) =>
  (value: Fields[K]) => {
    state[field] = value as State[K]
  }

/** An empty value resets the field to its start value. */
const slot =
  <K extends keyof Fields>(field: K, cleared = () => starting()[field]) =>
  (value: Fields[K] | Cleared) => {
    state[field] = (value || cleared()) as State[K]
  }

const mutations = {
  SET_USER_INFO: persist('user_info'),
  SET_SPACE_DATA: persist('spaceData'),
  SET_ACA: persist('aca'),
  SET_SPACE_LIST: put('spaceList'),

  SET_HAS_MODEL: slot('hasModel'),
  SET_VERSION_AUDIT_STATUS: put('version_audit_status'),
  SET_CAMERA_AUTH: ({ key, value }: { key: string; value: 0 | 1 }) => {
    state.camera_auth = { ...state.camera_auth, [key]: value }
  },
  SET_REG_FROM: put('reg_from'),
  SET_IS_RETURNING: put('isReturning'),

  SET_TOP_HEIGHT: put('topHeight'),
  SET_BLANK_HEIGHT: put('blankHeight'),
  SET_HEADER_HEIGHT: put('headerHeight'),
  SET_GAP_HEIGHT: put('gapHeight'),

  SET_PRIVY_UPDATE: slot('privy_update'),
  SET_LINKMAN_UPDATE: slot('linkman_update'),
  SET_JUDGE_UPDATE: slot('judge_update'),
  SET_PROPERTY_UPDATE: slot('property_update'),
  SET_AREA_UPDATE: slot('area_update'),
  SET_TRAIL_UPDATE: slot('trail_update'),
  SET_EXECUTION_UPDATE: slot('execution_update'),
  SET_RECEIVABLE_UPDATE: slot('receivable_update'),
  SET_RECEIVABLE_RECORD_UPDATE: slot('receivable_record_update'),
  SET_REIMBUR_UPDATE: slot('reimbur_update'),
  SET_RECEIPT_UPDATE: slot('receipt_update'),
  SET_BILL_UPDATE: slot('bill_update'),
  SET_INVOICE_UPDATE: slot('invoice_update'),
  SET_STRATEGY_UPDATE: slot('strategyUpdate'),
  SET_STAGE_UPDATE: slot('stage_update'),
  SET_FILL_UPDATE: slot('fill_update'),
  SET_ANNOUNCE_UPDATE: slot('announce_update'),
  SET_EXPENSE_UPDATE: slot('expense_update', () => ({ update: false })),
  SET_BASE_CHANGE: slot('baseChange'),
  SET_BASE_CHANGE2: slot('baseChange2'),
  SET_CONTRACT_UPDATE: slot('contract_update'),

  SET_WEB_URL: slot('web_url'),
  SET_SIGN: slot('sign', () => false),
  SET_UP_FILES: slot('upFiles'),
  SET_FILE_OBJ: slot('fileObj'),
  SET_FILE_DATAS: slot('file_datas'),
  SET_BASE_DATA: slot('base_data'),
  SET_FRESH_DATA: slot('fresh_data'),
  SET_CARD_INFO: slot('cardInfo'),
  SET_CARD_PIC: slot('cardPic'),
  SET_SHARE_DATE_DATA: slot('shareDateData'),
  SET_DETENTION_ITEM: slot('detentionItem'),
  SET_ASR_TXT_STORE: put('asrTxtStore'),
  SET_ASR_MORE_STORE: slot('asrMoreStore'),
  SET_PR_TYPELABEL: put('pr_typelabel'),
  SET_SELECT_GROUP: slot('select_group'),
  SET_SELECT_ITEM_2: slot('select_item_2'),
  SET_LINK_OPTIONS: slot('linkOptions'),
  SET_LINK_OPTIONS_OBJ: slot('set_link_options_obj'),
  SET_ITEM: slot('set_item'),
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
