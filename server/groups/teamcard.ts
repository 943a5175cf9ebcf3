import { teamcard } from '../../src/api/groups/teamcard.ts'
import { defineRoutes, forClients, forEveryone } from '../call.ts'
import { orgCardHandlers } from '../cards/orgCards.ts'

const { look, lookAsUser, services, service, examples, example, people, getTeamNcQrcode } = orgCardHandlers

export default defineRoutes(teamcard, {
  look: forEveryone(look, forClients(lookAsUser)),
  serviceList: forEveryone(services),
  serviceLook: forEveryone(service),
  exampleList: forEveryone(examples),
  exampleLook: forEveryone(example),
  cardMemberList: forEveryone(people),
  getTeamNcQrcode,
})
