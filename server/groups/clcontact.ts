import { clcontact } from '../../src/api/groups/clcontact.ts'
import { answers } from '../call.ts'
import { matterOf } from '../matters/door.ts'
import { contactsOf } from '../matters/handling/contacts.ts'
import { pageOf } from '../paging.ts'
import { record } from '../readers.ts'

export default answers(clcontact, {
  list(call) {
    const { matter } = matterOf(call, 3, record(call.data.sdata).cl_id ?? '')
    return pageOf(contactsOf(3, matter.id), call.data, 1000)
  },
})
