import { expect, test } from 'vitest'
import { newContact } from '../contacts'
import { extractedClient, withExtractedContacts } from './clientFill'

test.each([
  [
    { name: '王芳', mark: '个人', sex: '女', contact: 13900000000 },
    { name: '王芳', mark: 2, sex: '1', contact: '13900000000' },
  ],
  [{ name: '禾岸', mark: '公司', sex: '未知', address: '' }, { name: '禾岸' }],
])('the client %j from a document gets the codes of the form', (record, client) => {
  expect(extractedClient({ getClienttBasicInfo: [record] })).toEqual(client)
})

test('only empty contacts are removed, and at least one block stays', () => {
  const enteredContact = { ...newContact(), name: '李雷' }
  const extractedForm = { getClientPrivyc: [{ mobile: '13900000001', sex: '男' }, { name: '' }] }
  expect(withExtractedContacts([enteredContact, newContact()], extractedForm)).toEqual([
    enteredContact,
    { ...newContact(), mobile: '13900000001', sex: '0' },
  ])
  expect(withExtractedContacts([newContact()], {})).toEqual([newContact()])
})
