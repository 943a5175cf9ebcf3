import { payment } from '../../src/api/groups/payment.ts'
import { formHandlers } from '../approvals/forms.ts'
import { listMoneyRequests } from '../approvals/lists.ts'
import { defineRoutes } from '../call.ts'

const { look, create, edit, save, remove } = formHandlers(5)

export default defineRoutes(payment, { list: listMoneyRequests(5), look, create, edit, save, deleted: remove })
