import { project } from '../../src/api/groups/project.ts'
import { defineRoutes, forClients } from '../call.ts'
import { matterChoicesForForm } from '../matters/access/scope.ts'
import { detailsFor } from '../matters/details.ts'
import { projectFigures } from '../matters/figures.ts'
import { linkedMatters } from '../matters/handling/linkedMatters.ts'
import { listMatters, similarMatters } from '../matters/matterList.ts'
import { createProject, projectForm } from '../matters/others/create.ts'
import { projectEditForm, updateProjectOrClient } from '../matters/others/edit.ts'
import { removalHandler } from '../matters/others/removal.ts'

export default defineRoutes(project, {
  list: forClients((call) => listMatters(2, call)),
  detail: forClients((call) => detailsFor(call, 2)),
  create: projectForm,
  edit: projectEditForm,
  save: { create: createProject, update: (call) => updateProjectOrClient(call, 2) },
  deleted: removalHandler(2),
  getProjectsLawcase: forClients((call) => linkedMatters(call, 1, 'link_pr')),
  getMyProjects: (call) => matterChoicesForForm(2, call).map(({ id, name }) => ({ id, title: name })),
  projectAnalytics: projectFigures,
  projectSearchName: (call) => similarMatters(2, call),
})
