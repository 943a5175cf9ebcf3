import { defineGroup, get, post, save } from '../table.ts'

/** Clients, with their cases, projects and figures. */
export const client = defineGroup({
  list: get('client'),
  create: get('client/create', ''),
  detail: get('client/:id'),
  edit: get('client/:id/edit'),
  save: save('client'),
  del: post('client/batchDelete'),
  getClientsLawcase: get('getClientsLawcase'),
  getClientsProject: get('getClientsProject'),
  clientAnalytics: get('analytics/v3/client/top'),
  clientSearchName: get('client/searchName'),
})
