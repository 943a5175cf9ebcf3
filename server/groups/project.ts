import { project } from '../../src/api/groups/project.ts'
import { answers, clients } from '../call.ts'
import { projectFigures } from '../matters/figures.ts'
import { listMatters, similar } from '../matters/matterList.ts'
import { cardActions } from '../matters/otherMatters.ts'
import { namesHere } from '../matters/scope.ts'

const { update, remove } = cardActions(2)

export default answers(project, {
  list: clients((call) => listMatters(2, call)),
  save: { update },
  deleted: remove,
  getMyProjects: (call) => namesHere(2, call).map(({ id, name }) => ({ id, title: name })),
  projectAnalytics: projectFigures,
  projectSearchName: (call) => similar(2, call),
})
