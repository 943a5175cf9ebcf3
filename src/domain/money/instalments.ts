import { firmToday } from '@/domain/time/clock'
import { compareFormData } from '@/utils'
import { readAmount } from './amounts'

/** One payment of a receivable, as a form holds it. */
export interface Instalment {
  id?: number
  amount: string
  /** The day for which it is agreed, and the one on which it came. */
  r_date: string
  date_r: string
  /** 1 to be received, 2 received. */
  status: 1 | 2 | ''
  /** The status that the user has seen. */
  shown_status?: 1 | 2 | ''
  kp_date: string
  kp_amount: string
  /** The user who collects it. */
  uid: number | string
  remark: string
  remind_time: string
}

/** An instalment as the server sends it. */
export interface StoredInstalment extends Instalment {
  id: number
  /** The receivable. */
  linkid: number
  status: 1 | 2
  uid: number
  uid_text: string
  /** 2 too late. */
  overdue_status: 1 | 2
  /** The applications for its receipt and its invoice; 0 for none. */
  frid: number
  fbid: number
  firm_apply: Record<'frid_status' | 'fbid_status', number> & Record<'frid_status_text' | 'fbid_status_text' | 'fbid_code', string>
}

export const newInstalment = (): Instalment => ({
  amount: '',
  r_date: '',
  date_r: '',
  status: 1,
  kp_date: '',
  kp_amount: '',
  uid: '',
  remark: '',
  remind_time: '',
})

/** The empty instalment that a form shows for a receivable without any. */
export const placeholderInstalment = (): Instalment => ({ ...newInstalment(), status: '' })

type InstalmentRecord = { [K in keyof Instalment]?: Instalment[K] | null }
export function toInstalment(record: InstalmentRecord): Instalment {
  const { id, amount, uid, remark, r_date, date_r, kp_date, kp_amount, remind_time, status } = record
  return {
    id: id ?? undefined,
    amount: amount ?? '',
    r_date: r_date ?? '',
    date_r: date_r ?? '',
    status: Number(status) === 2 ? 2 : 1,
    kp_date: kp_date ?? '',
    kp_amount: Number(kp_amount) ? String(kp_amount) : '',
    uid: uid ?? '',
    remark: remark ?? '',
    remind_time: remind_time ?? '',
  }
}

const findInPlan = (plan: Instalment[], { id }: Instalment) => plan.find((it) => id && it.id === id)

/**
 * Puts only the user's changes since `loadedPlan` over `storedPlan`: a colleague may have changed the payment meanwhile. With `shown_status` the
 * server refuses to change a receipt that the user has not seen.
 */
export function mergeInstalment(storedPlan: Instalment[], loadedPlan: Instalment[], editedInstalment: Instalment): Instalment {
  const [storedItem, loadedItem] = [storedPlan, loadedPlan].map((plan) => findInPlan(plan, editedInstalment))
  if (!storedItem || !loadedItem) return editedInstalment
  const changes = Object.entries(editedInstalment).filter(([name, value]) => value !== loadedItem[name as keyof Instalment])
  return { ...storedItem, ...Object.fromEntries(changes), shown_status: loadedItem.status }
}

/** The plan without payments that colleagues have deleted since it was loaded. Those that they have received are as `storedPlan`. */
export const refreshPlan = (plan: Instalment[], loadedPlan: Instalment[], storedPlan: Instalment[]): Instalment[] =>
  plan.flatMap((instalment) => {
    const storedItem = findInPlan(storedPlan, instalment)
    if (instalment.id && !storedItem) return []
    return storedItem?.status === 2 && findInPlan(loadedPlan, instalment)?.status === 1 ? { ...storedItem } : instalment
  })

/** Whether both hold the same, whatever their ids. The server makes `payeeId` the payee of a payment without one. */
export function isSamePayment(first: Instalment, second: Instalment, payeeId: string) {
  const [firstContent, secondContent] = [first, second].map(({ id: _id, amount, kp_amount, status, uid, ...otherFields }) => ({
    ...otherFields,
    amounts: [amount, kp_amount].map((typed) => readAmount(typed).fen),
    status: status || 1,
    uid: String(uid || payeeId),
  }))
  return compareFormData(firstContent, secondContent)
}

/** A received instalment needs a day: today, unless there is one. It keeps the day when its status goes back to 1. */
export const withStatus = (status: 1 | 2, { date_r }: Pick<Instalment, 'date_r'>) => ({
  status,
  date_r: status === 2 && !date_r ? firmToday() : date_r,
})
export const withReceivedDay = (date_r: string, { status }: Pick<Instalment, 'status'>) => ({ date_r, status: date_r ? 2 : status })

/** The plan as a save sends it, without empty values and zeros. */
export const planData = (plan: Instalment[]) =>
  JSON.stringify(plan.map((instalment) => Object.fromEntries(Object.entries(instalment).filter(([, value]) => value && value !== '0'))))
