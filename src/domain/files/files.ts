/** What a file is and how it is shown, told by its extension. */

const iconExtensions = {
  document: ['doc', 'docx', 'txt'],
  sheet: ['xls', 'xlsx', 'csv'],
  slides: ['ppt', 'pptx'],
  pdf: ['pdf'],
  picture: ['jpg', 'jpeg', 'png', 'bmp', 'gif', 'webp', 'heic'],
  archive: ['zip', 'rar', '7z'],
}
const previewExtensions = {
  office: ['doc', 'xls', 'ppt', 'pdf', 'docx', 'xlsx', 'pptx'],
  picture: ['jpg', 'jpeg', 'bmp', 'png'],
}

/** The key whose list holds this extension, in any case. */
function findByExtension<K extends string>(table: Record<K, string[]>, ext: string): K | undefined {
  const wanted = ext.toLowerCase()
  return (Object.keys(table) as K[]).find((name) => table[name].includes(wanted))
}

export const fileIcon = (ext = '') => `file-${findByExtension(iconExtensions, ext) ?? 'other'}`
/** Undefined for a file that can only be downloaded. */
export const previewKind = (ext = '') => findByExtension(previewExtensions, ext)

export const extensionOf = (name: string) => /\.([^./\\]+)$/.exec(name)?.[1] ?? ''

export interface NamedFile {
  file_name: string
  ext: string
}
/** The name without its extension, which some stored names repeat. */
export function baseName({ file_name, ext }: NamedFile) {
  const end = `.${ext}`.toLowerCase()
  return ext && file_name.toLowerCase().endsWith(end) ? file_name.slice(0, -end.length) : file_name
}
export const fullName = (file: NamedFile) => (file.ext ? `${baseName(file)}.${file.ext}` : file.file_name)
