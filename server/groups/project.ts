import { project as group } from '../../src/api/groups/project.ts'
import { answers } from '../call.ts'
import { projectFigures } from '../figures.ts'

export default answers(group, { projectAnalytics: projectFigures })
