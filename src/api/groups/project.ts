import { defineGroup, get, post, save } from '../table.ts'

/** Projects, with their pickers and figures. */
export const project = defineGroup({
  list: get('project'),
  create: get('project/create', ''),
  detail: get('project/:id'),
  edit: get('project/:id/edit'),
  save: save('project'),
  deleted: post('project/batchDelete'),
  getProjectsLawcase: get('getProjectsLawcase'),
  getMyProjects: get('getMyProjects'),
  projectAnalytics: get('analytics/v3/project/top'),
  projectSearchName: get('project/searchName'),
})
