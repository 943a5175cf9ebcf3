export { compareFormData, dealObjectValue, deepClone, filterFormData, isEmpty, notEmpty } from './values'
export { tools_verify } from './verify'

/** Whether a custom field shows for a matter with these tags: any of the field's tags will do. */
export const hink_fn = (chosen: string[], { tag }: { tag?: string | null }) =>
  !chosen.length || !tag || tag.split(',').some((it) => chosen.includes(it))

/** Capital letters drawn at random. */
export const randomCoding = (length: number) =>
  Array.from({ length }, () => String.fromCharCode(65 + Math.floor(Math.random() * 26))).join('')

/** Calls `run` with the last arguments once there was no call for `pause` milliseconds. */
export function debounce<A extends unknown[]>(run: (...given: A) => void, pause = 1500) {
  let timer: ReturnType<typeof setTimeout>
  return (...given: A) => {
    clearTimeout(timer)
    timer = setTimeout(run, pause, ...given)
  }
}

/** Calls `run` at once, then ignores further calls for `pause` milliseconds. */
export function throttle<A extends unknown[]>(run: (...given: A) => void, pause = 1500) {
  let free = Number.NEGATIVE_INFINITY
  return (...given: A) => {
    const now = performance.now()
    if (now < free) return
    free = now + pause
    run(...given)
  }
}
