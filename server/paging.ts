/** One page of a list, as every list request asks for it. */
export function pageOf<T>(all: T[], { page = '1', pageSize = '20' }: Record<string, string>) {
  const size = Math.max(1, Number(pageSize) || 20)
  const number = Math.max(1, Number(page) || 1)
  return {
    data: all.slice((number - 1) * size, number * size),
    current_page: number,
    last_page: Math.max(1, Math.ceil(all.length / size)),
    total: all.length,
  }
}
