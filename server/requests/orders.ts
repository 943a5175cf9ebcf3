import type { Context } from 'hono'
import { endSession, renewSession } from '../people/sessions.ts'
import { refuse } from '../refusal.ts'
import { tokenOf } from './headers.ts'

/** An instruction by a test for the next request of a path. */
interface TestOrder {
  path: string
  do: 'refuse' | 'fail' | 'delay' | 'end' | 'renew'
  msg?: string
  ms?: number
}

const testOrders: TestOrder[] = []
export const addTestOrder = (order: TestOrder) => testOrders.push(order)

/** Carries out the order for this request, if there is one. Returns the token with which the request goes on, or the answer that ends it. */
export async function applyTestOrder(context: Context, path: string): Promise<string | Response> {
  const token = tokenOf(context)
  const at = testOrders.findIndex((it) => it.path === path)
  if (at < 0) return token
  const [{ do: action, msg, ms = 1000 }] = testOrders.splice(at, 1) as [TestOrder]
  if (action === 'refuse') refuse(msg ?? '操作失败')
  if (action === 'fail') return context.json({ msg: msg ?? '' }, 500)
  if (action === 'delay') await new Promise((resolve) => setTimeout(resolve, ms))
  if (action === 'end') endSession(token)
  if (action !== 'renew') return token
  const newToken = renewSession(token) ?? ''
  if (newToken) context.header('authorization', `Bearer ${newToken}`)
  return newToken
}
