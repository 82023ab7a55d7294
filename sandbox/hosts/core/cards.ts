/*
 * Keeps membership cards, which are either personal or shared with a household. Adding and
 * updating read their fields through fieldsOf, which refuses an unknown template. Listing,
 * updating and deleting go through cardsOn, so a device reaches only the cards that it yields.
 */
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { cardsOn, cardTemplates } from '../../world/cards.ts'
import { dateText } from '../../world/world.ts'

/**
 * Throws for an unknown id, so callers can use the result without a check.
 */
const findTemplate = (id: number) => {
  const template = cardTemplates.find(({ card_id }) => card_id === id)
  if (!template) throw new Refusal(400000, '沒有這種會員卡')
  return template
}

/**
 * The icon's address uses the host that the phone called, so it points to the same server.
 */
const look = ({ card_id, card_name, card_color }: (typeof cardTemplates)[number], { header }: Request) => ({
  card_id,
  card_name,
  card_icon: `http://${header('host')}/hosts/files/QNP/familyCard/${card_id}.png`,
  card_color,
})

/**
 * A card without a household is personal: it shows personal 1 and null for the tablet's id and
 * note.
 */
const listCards = (request: Request) => ({
  CardList: cardsOn(request.world, request.device).map((card) => ({
    ...look(findTemplate(card.template), request),
    code_type: card.codeType,
    create_time: dateText(card.created),
    customize_name: card.name,
    family_card_id: card.id,
    favorite: 0,
    member_code: card.code,
    personal: card.household === undefined ? 1 : 0,
    tablet_id: card.household ?? null,
    tablet_note: request.world.households.find(({ id }) => id === card.household)?.note ?? null,
  })),
})

const fieldsOf = ({ text, number }: Request) => ({
  template: findTemplate(number('card_id')).card_id,
  code: text('member_code'),
  codeType: number('code_type'),
  name: text('customize_name'),
})

function addCard(request: Request) {
  const { world, member, number } = request
  // An id of 0 turns into undefined, which makes the card personal.
  const household = number('tablet_id') || undefined
  // The member must live in the household, or the card would appear among strangers.
  if (household && !world.households.some(({ id, residents }) => id === household && residents.includes(member.id)))
    throw new Refusal(400000, '這不是你的戶別')
  // Counts over everybody's cards, so ids are unique in the world: after 4 and 9 comes 10, and the
  // first card gets 1.
  const id = Math.max(0, ...world.cards.map((card) => card.id)) + 1
  world.cards.push({ ...fieldsOf(request), id, owner: member.id, created: Date.now(), household })
}

/**
 * A card that exists but isn't on this device is refused like a missing one.
 */
function findCard({ world, device, number }: Request) {
  const card = cardsOn(world, device).find(({ id }) => id === number('id'))
  if (!card) throw new Refusal(404000, '沒有這張會員卡')
  return card
}

const fields = {
  card_id: 'number',
  customize_name: 'text?',
  member_code: 'text',
  code_type: 'number',
  personal: 'number',
} as const

export const cards: Route[] = [
  {
    method: 'GET',
    path: '/Card/GetTemplate',
    answer: (request) => cardTemplates.map((template) => look(template, request)),
  },
  { method: 'GET', path: '/Card/GetCardList', scheme: 'CommunityUser', answer: listCards },
  {
    method: 'POST',
    path: '/Card/InsertFamilyCard',
    scheme: 'CommunityUserToken',
    body: { ...fields, tablet_id: 'number?' },
    answer: addCard,
  },
  {
    method: 'PUT',
    path: '/Card/UpdateFamilyCard',
    scheme: 'CommunityUser',
    body: { ...fields, id: 'number' },
    // Both arguments are evaluated before anything is written, so a refusal leaves the card whole.
    // Id, owner, creation time and household aren't among the fields and stay.
    answer: (request) => void Object.assign(findCard(request), fieldsOf(request)),
  },
  {
    method: 'DELETE',
    path: '/Card/DeleteFamilyCard',
    scheme: 'CommunityUser',
    body: { id: 'number', personal: 'number' },
    answer(request) {
      const card = findCard(request)
      request.world.cards = request.world.cards.filter((other) => other !== card)
    },
  },
]
