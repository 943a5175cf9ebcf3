import { project } from '../../src/api/groups/project.ts'
import { answers, clients } from '../call.ts'
import { matterOf } from '../matters/door.ts'
import { projectFigures } from '../matters/figures.ts'
import { linkedMatters } from '../matters/handling/linked.ts'
import { listMatters, similar } from '../matters/matterList.ts'
import { cardActions } from '../matters/otherMatters.ts'
import { recordOf } from '../matters/records.ts'
import { namesHere } from '../matters/scope.ts'

const { update, remove } = cardActions(2)

export default answers(project, {
  list: clients((call) => listMatters(2, call)),
  detail: clients((call) => recordOf(matterOf(call, 2, call.id))),
  save: { update },
  deleted: remove,
  getProjectsLawcase: (call) => linkedMatters(call, 1, 'link_pr'),
  getMyProjects: (call) => namesHere(2, call).map(({ id, name }) => ({ id, title: name })),
  projectAnalytics: projectFigures,
  projectSearchName: (call) => similar(2, call),
})
