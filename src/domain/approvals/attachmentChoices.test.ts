import { expect, test } from 'vitest'
import { newChoice, toAttachments, withFileType, withSigningMode } from './attachmentChoices'

const file = (ext: string) => newChoice({ file_id: 1, file_name: '委托合同', ext, file_path: 'a' })

test('a document is signed electronically, a picture is not', () => {
  expect([file('pdf').qy_type, file('jpg').qy_type, file('PDF').qy_type]).toEqual([1, 3, 3])
  expect(withSigningMode(file('jpg'), 1)).toBeUndefined()
  expect(withSigningMode(file('PDF'), 1)?.qy_type).toBe(1)
})

test('a contract is sent with the signers that the user chose, a sealed letter with the firm itself', () => {
  const contract = {
    ...file('pdf'),
    signers: [
      { id: 4, name: '甲' },
      { id: 2, name: '乙' },
    ],
  }
  const attachments = toAttachments([contract, withFileType(contract, 2), withSigningMode(contract, 2)!], 9)
  expect(attachments.map(({ type, qy_type, sig_ids }) => [type, qy_type, sig_ids])).toEqual([
    [1, 1, '4,2'],
    [2, 1, '9'],
    [1, 2, ''],
  ])
})
