import { teamcard } from '../../src/api/groups/teamcard.ts'
import { answers, clients, open } from '../call.ts'
import { orgCardHandlers } from '../cards/orgCards.ts'

const { look, lookAsUser, services, service, examples, example, people, getTeamNcQrcode } = orgCardHandlers

export default answers(teamcard, {
  look: open(look, clients(lookAsUser)),
  serviceList: open(services),
  serviceLook: open(service),
  exampleList: open(examples),
  exampleLook: open(example),
  cardMemberList: open(people),
  getTeamNcQrcode,
})
