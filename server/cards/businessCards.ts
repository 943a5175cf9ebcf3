import type { BusinessCard as ShownCard } from '../../src/domain/cards/cards.ts'
import { type Call, type GuestCall, withMessage } from '../call.ts'
import { files, removeFile } from '../files/files.ts'
import type { User } from '../people/accounts.ts'
import { refuse } from '../refusal.ts'
import { defineTable, run } from '../storage/db.ts'
import { randomName } from '../storage/secrets.ts'
import { cardCode } from './qrCode.ts'

const fields = ['name', 'job', 'telphone', 'mobile', 'email', 'address', 'tags', 'img_path', 'firm_name', 'firm_logo'] as const
type Fields = Record<(typeof fields)[number], string>

/** The card that a user gives to others. */
export interface BusinessCard extends Fields {
  id: number
  user_id: number
  /** Opens the card for everybody, without a session. */
  code: string
}
const columns = Object.fromEntries(fields.map((name) => [name, 'text'])) as Record<keyof Fields, 'text'>
export const businessCards = defineTable<BusinessCard>('business_cards', { ...columns, user_id: 'integer', code: 'text' }, [
  'unique user_id',
  'unique code',
])

const toCard = (card: BusinessCard): ShownCard & { code: string } =>
  Object.fromEntries([...fields, 'code' as const].map((name) => [name, card[name] ?? ''])) as Fields & { code: string }
const ownCard = ({ user }: Pick<Call, 'user'>) => businessCards.find({ user_id: user.id })

const pictureOf = (user: User, path: string | undefined) => {
  const file = path?.startsWith('oss/pass/') ? files.find({ save_path: path.slice('oss/'.length) }) : undefined
  return file?.user_id === user.id ? file : undefined
}
/** Keeps the card's new pictures and deletes those that they replace, except the user's portrait. */
function savePictures(user: User, card: Partial<Fields>, previousCard?: Fields) {
  for (const name of ['img_path', 'firm_logo'] as const) {
    if (card[name] === undefined || card[name] === previousCard?.[name]) continue
    const newPicture = pictureOf(user, card[name])
    const previousPicture = pictureOf(user, previousCard?.[name])
    if (newPicture) files.update(newPicture.id, { is_tem_file: 0 })
    if (previousPicture && previousCard?.[name] !== user.img_path) removeFile(previousPicture)
  }
}
/** A card with the user's portrait shows the new one. */
export const updatePortrait = (previousPath: string, path: string) =>
  run('UPDATE business_cards SET img_path = ? WHERE img_path = ?', [path, previousPath])

const MAX_FIELD_LENGTH = 200
const readCard = (data: Record<string, string>): Partial<Fields> =>
  Object.fromEntries(fields.flatMap((name) => (data[name] === undefined ? [] : [[name, data[name].trim().slice(0, MAX_FIELD_LENGTH)]])))

function saveCard(call: Call) {
  const { user, data } = call
  const previousCard = ownCard(call)
  const card = readCard(data)
  savePictures(user, card, previousCard)
  if (previousCard) businessCards.update(previousCard.id, card)
  else businessCards.insert({ ...card, user_id: user.id, code: randomName() })
  return withMessage('保存成功')
}

export const cardHandlers = {
  /** The app expects an empty list where there is no card yet. */
  look(call: Call) {
    const card = ownCard(call)
    return card ? toCard(card) : []
  },
  create({ user, org }: Call) {
    const { real_name: name, mobile, email, img_path, lawfirm } = user
    const defaults = { name, mobile, email, img_path, firm_name: lawfirm || (org.type === 1 ? '' : org.name) }
    return Object.fromEntries(fields.map((field) => [field, (defaults as Partial<Fields>)[field] ?? '']))
  },
  edit: (call: Call) => ({ data: toCard(ownCard(call) ?? refuse('您还没有名片')) }),
  save: saveCard,
  modify: (call: Call) => (ownCard(call) ? saveCard(call) : refuse('您还没有名片')),
  getNcQrcode: (call: Call) => cardCode(call.site, 'packageOther/card/index', (ownCard(call) ?? refuse('您还没有名片')).code),
  /** Opened by whoever was handed the code. */
  showNameCard: ({ data }: GuestCall) => toCard(businessCards.find({ code: data.code }) ?? refuse('名片不存在')),
}
