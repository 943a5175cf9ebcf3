import { files, removeFile } from '../../files/files.ts'
import type { OpenedMatter } from '../access/door.ts'
import type { Matter } from '../matters.ts'
import { readCustomValues } from './matterForms.ts'

const amountFields = ['c_amount', 'w_fee', 'funding']

/** Attaches the picture at `path`, the value of a custom field, to the matter and deletes the field's former picture. */
function savePicture({ type, matter }: OpenedMatter, path: string, previousPath: string) {
  const owner = { file_type: 'pass', linktype: type, linkid: matter.id } as const
  const newPicture = path && files.find({ save_path: path })
  const previousPicture = previousPath && files.find({ ...owner, save_path: previousPath })
  if (newPicture && newPicture.file_type === 'pass' && newPicture.is_tem_file) files.update(newPicture.id, { ...owner, is_tem_file: 0 })
  if (previousPicture) removeFile(previousPicture)
}

/** The given fields whose value differs from the stored one: a form also sends back what nobody has changed. */
export function changesOf<T extends Matter>(opened: OpenedMatter, values: Partial<T>, custom_fields: string | undefined): Partial<T> {
  const { type, matter, home } = opened
  // A null amount equals 0. A null state does not: 0 is a state.
  const storedValues = {
    ...matter,
    ...Object.fromEntries(amountFields.filter((name) => name in matter).map((name) => [name, matter[name as 'w_fee'] ?? 0])),
  } as unknown as T
  const changes = Object.fromEntries(
    Object.entries(values).filter(([name, value]) => (value ?? '') !== (storedValues[name as keyof T] ?? '')),
  ) as Partial<T>
  const custom = Object.entries(readCustomValues(type, home, custom_fields)).filter(([id, value]) => value !== (matter.custom?.[id] ?? ''))
  for (const [id, value] of custom) savePicture(opened, value, matter.custom?.[id] ?? '')
  if (custom.length) changes.custom = { ...matter.custom, ...Object.fromEntries(custom) } as T['custom']
  return changes
}
