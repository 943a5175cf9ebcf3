import { defineTable } from '../storage/db.ts'

export const isApplePhone = (device_id: string) => /^[\da-f]{64,200}$/i.test(device_id)
const isGooglePhone = (device_id: string) => /^[\w:-]{100,300}$/.test(device_id)

/** A phone on which a user is signed in, under its id at its push service. */
interface Phone {
  id: number
  session: number
  user_id: number
  device_id: string
}
export const phones = defineTable<Phone>('phones', { session: 'integer', user_id: 'integer', device_id: 'text' }, [
  'unique device_id',
  'user_id',
])

/** A phone belongs to the session that used it last. An empty id comes from a user who signs out. */
export function registerPhone({ session, user_id, device_id }: Omit<Phone, 'id'>) {
  if (!device_id) return void phones.remove({ session })
  const isKnown = phones.find({ session, user_id, device_id })
  // A browser has no id of its own.
  const isPhone = isApplePhone(device_id) || isGooglePhone(device_id)
  if (isKnown || !isPhone) return
  phones.remove({ session })
  phones.remove({ device_id })
  phones.insert({ session, user_id, device_id })
}
