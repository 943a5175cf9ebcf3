/** An instruction by a test for the next request of a path. */
export interface Order {
  path: string
  do: 'refuse' | 'fail' | 'delay' | 'end' | 'renew'
  msg?: string
  ms?: number
}

const orders: Order[] = []
export const order = (next: Order) => orders.push(next)

export function takeOrder(path: string): Order | undefined {
  const at = orders.findIndex((it) => it.path === path)
  return at < 0 ? undefined : orders.splice(at, 1)[0]
}
