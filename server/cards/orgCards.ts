import type { Call, GuestCall } from '../call.ts'
import { colleaguesOf } from '../organisation/colleagues.ts'
import { mainOrgOf, type Org, orgs } from '../organisation/orgs.ts'
import { refuse } from '../refusal.ts'
import { type Condition, defineTable, IN_LIST } from '../storage/db.ts'
import { queryPage } from '../storage/paging.ts'
import { randomName } from '../storage/secrets.ts'
import { businessCards } from './businessCards.ts'
import { cardCode } from './qrCode.ts'

const fields = ['img_path', 'description', 'field', 'contact_man', 'email', 'telphone', 'mobile', 'address', 'language'] as const
type Fields = Record<(typeof fields)[number], string>

/** The public card of a team or a firm, open to everybody who has its code. */
interface OrgCard extends Fields {
  id: number
  org_id: number
  code: string
}
const columns = Object.fromEntries(fields.map((name) => [name, 'text'])) as Record<keyof Fields, 'text'>
export const orgCards = defineTable<OrgCard>('org_cards', { ...columns, org_id: 'integer', code: 'text' }, ['unique org_id', 'unique code'])

interface Example {
  id: number
  org_id: number
  code: string
  title: string
  anyou: string
  /** Whole yuan. */
  amount: number
  description: string
}
export const orgExamples = defineTable<Example>(
  'org_examples',
  { org_id: 'integer', code: 'text', title: 'text', anyou: 'text', amount: 'integer', description: 'text' },
  ['org_id', 'unique code'],
)

interface Service {
  id: number
  org_id: number
  code: string
  title: string
  description: string
  advantage: string
  /** Its steps, joined by commas. */
  process: string
  /** The examples that show it. */
  examples: number[]
}
export const orgServices = defineTable<Service>(
  'org_services',
  { org_id: 'integer', code: 'text', title: 'text', description: 'text', advantage: 'text', process: 'text', examples: 'json' },
  ['org_id', 'unique code'],
)

/** The organisation's card; the first call creates an empty one. */
export function cardOf(org: Org): OrgCard {
  const { id: org_id } = mainOrgOf(org)
  return orgCards.find({ org_id }) ?? orgCards.insert({ org_id, code: randomName() })
}

/** `linkid` is the card's code, not the organisation's id: ids could be guessed by counting. */
const toOrgCard = (card: OrgCard, is_own: boolean) => ({
  ...Object.fromEntries(fields.map((name) => [name, card[name] ?? ''])),
  code: card.code,
  linkid: card.code,
  name: orgs.get(card.org_id)!.name,
  is_own,
})
const cardWithCode = (code: string | undefined) => orgCards.find({ code }) ?? refuse('名片不存在')
const pages: Record<number, string> = { 2: 'packageFirm/team-card/info', 3: 'packageFirm/firm-card/info' }
const ownCard = ({ org }: Call) => (pages[org.type] ? cardOf(org) : refuse('个人空间没有团队或律所名片'))

const toExample = ({ code: id, title, anyou, amount, description }: Example) => ({ id, title, anyou, amount, description })
const toService = ({ code: id, title, description, advantage, process }: Service) => ({ id, title, description, advantage, process })

const recordsOfCard = ({ data }: GuestCall): Condition & { order: string } => ({
  text: 'org_id = ?',
  values: [cardWithCode(data.linkid).org_id],
  order: 'id',
})
const MAX_RECORDS = 100

export const orgCardHandlers = {
  look: ({ data }: GuestCall) => toOrgCard(cardWithCode(data.code), false),
  /** Without a code the answer is the card of the organisation in which the user works. */
  lookAsUser(call: Call) {
    const card = call.data.code ? cardWithCode(call.data.code) : ownCard(call)
    return toOrgCard(card, card.org_id === mainOrgOf(call.org).id)
  },
  services: (call: GuestCall) => queryPage(orgServices, recordsOfCard(call), call.data, toService, MAX_RECORDS),
  service({ id }: GuestCall) {
    const service = orgServices.find({ code: id }) ?? refuse('服务不存在')
    return { ...toService(service), experiences: service.examples.flatMap((it) => orgExamples.get(it) ?? []).map(toExample) }
  },
  examples: (call: GuestCall) => queryPage(orgExamples, recordsOfCard(call), call.data, toExample, MAX_RECORDS),
  example: ({ id }: GuestCall) => toExample(orgExamples.find({ code: id }) ?? refuse('案例不存在')),
  /** Colleagues who have a card of their own. */
  people(call: GuestCall) {
    const org = orgs.get(cardWithCode(call.data.linkid).org_id)!
    const where = { text: `user_id ${IN_LIST}`, values: [JSON.stringify(colleaguesOf(org).map(({ id }) => id))], order: 'id' }
    const row = ({ code, name, job, firm_name, img_path, mobile, tags }: NonNullable<ReturnType<typeof businessCards.get>>) => ({
      code,
      name,
      job,
      firm_name,
      img_path,
      mobile,
      tags,
    })
    return queryPage(businessCards, where, call.data, row, MAX_RECORDS)
  },
  getTeamNcQrcode: (call: Call) => cardCode(call.site, pages[call.org.type]!, ownCard(call).code),
}
