import { card } from '../../src/api/groups/card.ts'
import { answers, forClients, open } from '../call.ts'
import { cardHandlers } from '../cards/businessCards.ts'

const { showNameCard, ...own } = cardHandlers

export default forClients(answers(card, { ...own, showNameCard: open(showNameCard) }))
