export { compareFormData, dealObjectValue, deepClone, filterFormData, isEmpty, notEmpty } from './values'
export { tools_verify } from './verify'

/** Whether a custom field shows for a matter with these tags: any of the field's tags will do. */
export const hink_fn = (selectedTags: string[], { tag }: { tag?: string | null }) =>
  !selectedTags.length || !tag || tag.split(',').some((it) => selectedTags.includes(it))

/** Capital letters drawn at random. */
export const randomCoding = (length: number) =>
  Array.from({ length }, () => String.fromCharCode(65 + Math.floor(Math.random() * 26))).join('')

/** Calls `run` with the last arguments once there was no call for `pause` milliseconds. */
export function debounce<A extends unknown[]>(run: (...args: A) => void, pause = 1500) {
  let timer: ReturnType<typeof setTimeout>
  return (...args: A) => {
    clearTimeout(timer)
    timer = setTimeout(run, pause, ...args)
  }
}

/** Calls `run` at once, then ignores further calls for `pause` milliseconds. */
export function throttle<A extends unknown[]>(run: (...args: A) => void, pause = 1500) {
  let nextRunTime = Number.NEGATIVE_INFINITY
  return (...args: A) => {
    const now = performance.now()
    if (now < nextRunTime) return
    nextRunTime = now + pause
    run(...args)
  }
}
