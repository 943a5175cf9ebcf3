import { files, removeFile } from '../../files/files.ts'
import type { OpenedMatter } from '../access/door.ts'
import type { Matter } from '../matters.ts'
import { customValues } from './matterForms.ts'

const amounts = ['c_amount', 'w_fee', 'funding']

/** Attaches the picture at `path`, the value of a custom field, to the matter and deletes the field's former picture. */
function keepPicture({ type, matter }: OpenedMatter, path: string, former: string) {
  const owner = { file_type: 'pass', linktype: type, linkid: matter.id } as const
  const named = path && files.find({ save_path: path })
  const replaced = former && files.find({ ...owner, save_path: former })
  if (named && named.file_type === 'pass' && named.is_tem_file) files.update(named.id, { ...owner, is_tem_file: 0 })
  if (replaced) removeFile(replaced)
}

/** The given fields whose value differs from the stored one: a form also sends back what nobody has changed. */
export function changesOf<T extends Matter>(opened: OpenedMatter, given: Partial<T>, custom_fields: string | undefined): Partial<T> {
  const { type, matter, home } = opened
  // A null amount equals 0. A null state does not: 0 is a state.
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
