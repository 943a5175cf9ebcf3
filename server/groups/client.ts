import { client } from '../../src/api/groups/client.ts'
import { defineRoutes } from '../call.ts'
import { detailsFor } from '../matters/details.ts'
import { clientFigures } from '../matters/figures.ts'
import { linkedMatters } from '../matters/handling/linkedMatters.ts'
import { listMatters, similarMatters } from '../matters/matterList.ts'
import { clientForm, createClient } from '../matters/others/create.ts'
import { clientEditForm, updateProjectOrClient } from '../matters/others/edit.ts'
import { removalHandler } from '../matters/others/removal.ts'

export default defineRoutes(client, {
  list: (call) => listMatters(3, call),
  detail: (call) => detailsFor(call, 3),
  create: clientForm,
  edit: clientEditForm,
  save: { create: createClient, update: (call) => updateProjectOrClient(call, 3) },
  del: removalHandler(3),
  getClientsLawcase: (call) => linkedMatters(call, 1, 'cl_id'),
  getClientsProject: (call) => linkedMatters(call, 2, 'cl_id'),
  clientAnalytics: clientFigures,
  clientSearchName: (call) => similarMatters(3, call),
})
