import { client as group } from '../../src/api/groups/client.ts'
import { answers } from '../call.ts'
import { clientFigures } from '../figures.ts'

export default answers(group, { clientAnalytics: clientFigures })
