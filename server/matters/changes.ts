import { files, removeFile } from '../files/files.ts'
import type { Opened } from './door.ts'
import { customValues } from './matterForms.ts'
import type { Matter } from './matters.ts'

const amounts = ['c_amount', 'w_fee', 'funding']

/** A picture that a field of the organisation's own names by its place stays with the matter; the one that it named before goes. */
function keepPicture({ type, matter }: Opened, path: string, former: string) {
  const owner = { file_type: 'pass', linktype: type, linkid: matter.id } as const
  const [named, replaced] = [path && files.find({ save_path: path }), former && files.find({ ...owner, save_path: former })]
  if (named && named.file_type === 'pass' && named.is_tem_file) files.update(named.id, { ...owner, is_tem_file: 0 })
  if (replaced) removeFile(replaced)
}

/** What differs from what is kept. A form sends everything back, and only that is a change. */
export function changesOf<T extends Matter>(opened: Opened, given: Partial<T>, custom_fields: string | undefined): Partial<T> {
  const { type, matter, home } = opened
  // An amount that was never entered is one of 0; a state that was never chosen is not the first one.
  const kept = {
    ...matter,
    ...Object.fromEntries(amounts.filter((name) => name in matter).map((name) => [name, matter[name as 'w_fee'] ?? 0])),
  } as unknown as T
  const changed = Object.fromEntries(
    Object.entries(given).filter(([name, value]) => (value ?? '') !== (kept[name as keyof T] ?? '')),
  ) as Partial<T>
  const custom = Object.entries(customValues(type, home, custom_fields)).filter(([id, value]) => value !== (matter.custom?.[id] ?? ''))
  for (const [id, value] of custom) keepPicture(opened, value, matter.custom?.[id] ?? '')
  if (custom.length) changed.custom = { ...matter.custom, ...Object.fromEntries(custom) } as T['custom']
  return changed
}
