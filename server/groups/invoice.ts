import { invoice } from '../../src/api/groups/invoice.ts'
import { defineRoutes } from '../call.ts'
import { changeInvoice, createInvoice, invoiceChoices, invoiceForm, matterInvoices, removeInvoice } from '../money/invoices.ts'

export default defineRoutes(invoice, {
  list: matterInvoices,
  create: invoiceChoices,
  edit: invoiceForm,
  save: { create: createInvoice, update: changeInvoice },
  deleted: removeInvoice,
})
