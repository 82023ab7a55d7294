import { listOf } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { widget } from '@/device/widget'
import { requestCardList, type FamilyCard, type SentCard } from '../endpoints/cards'
import { memberId } from '../session/membership'
import { batchStore, deleteStoreString, insertStoreString, memberCardColumns, readStore } from './sqlite'

export type MemberCard = FamilyCard & { displayName: string }

/** The template id of cards that the member names themselves, for stores without a template. */
const customCard = 999
const customLook = { card_icon: EnvConfig.CustomCardIconUrl, card_color: '#FAF9F0' }

const rowOf = (card: SentCard): FamilyCard => {
  const card_id = Number(card.card_id)
  return { ...card, card_id, ...(card_id === customCard && customLook) }
}

const keepCards = (cards: SentCard[]) =>
  batchStore([
    deleteStoreString('memberCardList'),
    ...cards.map(rowOf).map((row) =>
      insertStoreString(
        'memberCardList',
        memberCardColumns.map((column) => row[column]),
      ),
    ),
  ])

function displayName({ card_id, card_name, customize_name, displayName }: MemberCard) {
  if (card_id !== customCard) return card_name
  return displayName || `${customize_name}的${card_name}卡`
}

async function readCards(): Promise<MemberCard[]> {
  const named = 'memberCardList left join memberCardSetName using (card_id, member_code)'
  const cards = await readStore<MemberCard>('*', named, '', 'order by create_time desc')
  return cards.map((card) => ({ ...card, displayName: displayName(card) }))
}

/** Updates the home screen widget: one card per store, plus every custom card. */
function showOnHomeScreen(cards: MemberCard[]) {
  const tiles = new Map<string, MemberCard>()
  for (const card of cards) {
    const key = card.card_id === customCard ? `${customCard}/${card.member_code}` : String(card.card_id)
    if (!tiles.has(key)) tiles.set(key, card)
  }
  return widget.showCards(
    Array.from(tiles.values(), ({ card_icon, displayName, card_id, member_code }) => ({
      ImagePath: card_icon,
      CardName: displayName,
      CardId: card_id,
      MemberCode: member_code,
    })),
  )
}

/** Fetches the cards and caches them for offline use. Resolves to them, newest first, or to undefined on failure. */
export async function cardGetCardList(): Promise<MemberCard[] | undefined> {
  try {
    const member = memberId()
    const { data } = await requestCardList()
    // The member changed during the request, so these cards are the previous member's.
    if (memberId() !== member) return await cardGetCardList()
    if (data.Status !== 1 || data.Data?.CardList === undefined) return undefined
    await keepCards(listOf(data.Data.CardList))
    const cards = await readCards()
    void showOnHomeScreen(cards)
    return cards
  } catch {
    return undefined
  }
}

async function removeCards() {
  await keepCards([])
  void showOnHomeScreen([])
}

/** After a change of member: the old cards are deleted even if the new ones can't be loaded. */
export const replaceCards = async () => (await cardGetCardList()) ?? removeCards()
