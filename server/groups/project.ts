import { project } from '../../src/api/groups/project.ts'
import { answers } from '../call.ts'
import { projectFigures } from '../matters/figures.ts'
import { listMatters, similar } from '../matters/matterList.ts'
import { matterLabel, mattersOf } from '../matters/matters.ts'
import { cardActions } from '../matters/otherMatters.ts'

const { update, remove } = cardActions(2)

export default answers(project, {
  list: (call) => listMatters(2, call),
  save: { update },
  deleted: remove,
  getMyProjects: ({ user, org }) => mattersOf(2, user, org).map((id) => ({ id, title: matterLabel(2, id)!.name })),
  projectAnalytics: projectFigures,
  projectSearchName: (call) => similar(2, call),
})
