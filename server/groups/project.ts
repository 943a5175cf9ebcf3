import { project } from '../../src/api/groups/project.ts'
import { defineRoutes, forClients } from '../call.ts'
import { offeredMatters } from '../matters/access/scope.ts'
import { detailsFor } from '../matters/details.ts'
import { projectFigures } from '../matters/figures.ts'
import { linkedMatters } from '../matters/handling/linked.ts'
import { listMatters, similar } from '../matters/matterList.ts'
import { projectForm, storeProject } from '../matters/others/create.ts'
import { projectEditForm, updateOther } from '../matters/others/edit.ts'
import { removal } from '../matters/others/removal.ts'

export default defineRoutes(project, {
  list: forClients((call) => listMatters(2, call)),
  detail: forClients((call) => detailsFor(call, 2)),
  create: projectForm,
  edit: projectEditForm,
  save: { create: storeProject, update: (call) => updateOther(call, 2) },
  deleted: removal(2),
  getProjectsLawcase: forClients((call) => linkedMatters(call, 1, 'link_pr')),
  getMyProjects: (call) => offeredMatters(2, call).map(({ id, name }) => ({ id, title: name })),
  projectAnalytics: projectFigures,
  projectSearchName: (call) => similar(2, call),
})
