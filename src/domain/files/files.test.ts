import { expect, it } from 'vitest'
import { baseName, extensionOf, fileIcon, fullName, previewKind } from './files'

it.each([
  ['docx', 'file-document', 'office'],
  ['PDF', 'file-pdf', 'office'],
  ['Xlsx', 'file-sheet', 'office'],
  ['ppt', 'file-slides', 'office'],
  ['JPG', 'file-picture', 'picture'],
  ['heic', 'file-picture', undefined],
  ['zip', 'file-archive', undefined],
  ['constructor', 'file-other', undefined],
  ['', 'file-other', undefined],
])('a file "%s" has the icon %s and the preview %s', (ext, icon, preview) => {
  expect([fileIcon(ext), previewKind(ext)]).toEqual([icon, preview])
})

it.each([
  ['扫描件.2026.JPG', 'JPG'],
  ['/storage/v1.2/照片', ''],
  ['照片.', ''],
])('%s ends in "%s"', (name, ext) => {
  expect(extensionOf(name)).toBe(ext)
})

it.each([
  [{ file_name: '起诉状', ext: 'pdf' }, '起诉状', '起诉状.pdf'],
  [{ file_name: '照片.JPG', ext: 'jpg' }, '照片', '照片.jpg'],
  [{ file_name: '说明.v2', ext: 'docx' }, '说明.v2', '说明.v2.docx'],
  [{ file_name: '说明', ext: '' }, '说明', '说明'],
])('%j is called %s, in full %s', (file, base, full) => {
  expect([baseName(file), fullName(file)]).toEqual([base, full])
})
