import { card } from '../../src/api/groups/card.ts'
import { allForClients, defineRoutes, forEveryone } from '../call.ts'
import { cardHandlers } from '../cards/businessCards.ts'

const { showNameCard, ...ownHandlers } = cardHandlers

export default allForClients(defineRoutes(card, { ...ownHandlers, showNameCard: forEveryone(showNameCard) }))
