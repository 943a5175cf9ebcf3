import { lawstamp } from '../../src/api/groups/lawstamp.ts'
import { formHandlers } from '../approvals/forms.ts'
import { signingHandlers } from '../approvals/signing.ts'
import { defineRoutes } from '../call.ts'

const { look, create, edit, save, remove } = formHandlers(2)

export default defineRoutes(lawstamp, {
  look,
  create,
  edit,
  save,
  del: remove,
  signList: signingHandlers.list,
  elecsignatory: signingHandlers.add,
  elecfirm: signingHandlers.own,
})
