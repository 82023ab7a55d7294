import { listOf } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { storeText } from '@/base/storage'
import { widget } from '@/device/widget'
import { requestCardList, type FamilyCard, type SentCard } from '../endpoints/cards'
import { memberId, readMembership } from '../session/membership'
import { onSignOut } from '../store/state'
import { batchStore, deleteStoreString, insertStoreString, memberCardColumns, readStore } from './sqlite'

export type MemberCard = FamilyCard & { displayName: string }

/** The template id of cards that the member names themselves, for stores without a template. */
export const customCard = 999
const customLook = { card_icon: EnvConfig.CustomCardIconUrl, card_color: '#FAF9F0' }

/** Makes the template id a number and the name a text, and gives the custom template its fixed icon and colour. */
export function withCardLook<Card extends Pick<SentCard, 'card_id' | 'card_name'>>(card: Card) {
  const card_id = Number(card.card_id)
  return { ...card, card_id, card_name: card.card_name ?? '', ...(card_id === customCard && customLook) }
}

const keepCards = (cards: SentCard[]) =>
  batchStore(
    [
      deleteStoreString('memberCardList'),
      ...cards.map(withCardLook).map((row) =>
        insertStoreString(
          'memberCardList',
          memberCardColumns.map((column) => row[column]),
        ),
      ),
    ],
    { erases: !cards.length },
  )

export type CardKey = Pick<FamilyCard, 'card_id' | 'member_code'>

/** A store has one tile, whatever its numbers. Every custom card has a tile of its own. */
export const tileOf = ({ card_id, member_code }: CardKey): CardKey => ({
  card_id,
  member_code: card_id === customCard ? member_code : '',
})

export const isSameTile = (one: CardKey, other: CardKey) =>
  one.card_id === other.card_id && tileOf(one).member_code === tileOf(other).member_code

/** The first card of each tile. */
export const onePerTile = <Card extends CardKey>(cards: Card[]) =>
  cards.filter((card) => cards.find((other) => isSameTile(card, other)) === card)

const formerKey = 'hasFormerCards'
// A sign-out can't wait for the database, and the app may be closed right after it.
onSignOut(() => storeText(formerKey, 'true'))

async function removeCards() {
  await keepCards([])
  localStorage.removeItem(formerKey)
  void showOnHomeScreen([])
}

/** Deletes the cards of a member whose session has ended, unless that has been done. */
export async function removeFormerCards() {
  if (localStorage.getItem(formerKey)) await removeCards()
}

/** The cached cards, newest first. `displayName` is the name that the member gave the card, or empty. */
export async function readNamedCards(): Promise<MemberCard[]> {
  await removeFormerCards()
  const named = 'memberCardList left join memberCardSetName using (card_id, member_code)'
  const rows = await readStore<FamilyCard & { displayName: string | null }>('*', named, '', 'order by create_time desc')
  return rows.map((row) => ({ ...row, displayName: row.displayName ?? '' }))
}

export const nameOf = ({ displayName, customize_name, card_name }: MemberCard) =>
  displayName || `${customize_name ?? ''}的${card_name}卡`

/** The cached cards, newest first, named as on their tiles. */
export const readCards = async () =>
  (await readNamedCards()).map((card) => ({
    ...card,
    displayName: card.card_id === customCard || !card.card_name ? nameOf(card) : card.card_name,
  }))

function showOnHomeScreen(cards: MemberCard[]) {
  return widget.showCards(
    onePerTile(cards).map(({ card_icon, displayName, card_id, member_code }) => ({
      ImagePath: card_icon,
      CardName: displayName,
      CardId: card_id,
      MemberCode: member_code,
    })),
  )
}

/** Fetches the cards and caches them for offline use. Resolves to them, newest first, or to undefined on failure. */
export async function cardGetCardList(): Promise<MemberCard[] | undefined> {
  // After an expired session, the back end still sends the former member's cards to this device.
  if (!readMembership()) return undefined
  try {
    const member = memberId()
    const { Data } = await requestCardList()
    // The member changed during the request, so these cards are the previous member's.
    if (memberId() !== member) return await cardGetCardList()
    if (Data?.CardList === undefined) return undefined
    // The host may still take a visitor's phone for the former member's.
    await keepCards(listOf(Data.CardList).filter(({ personal }) => !personal || member !== null))
    const cards = await readCards()
    void showOnHomeScreen(cards)
    return cards
  } catch {
    return undefined
  }
}

/** After a change of member. Deletes the old cards first: the request may be slow, fail or never finish. */
export async function replaceCards() {
  await removeCards()
  await cardGetCardList()
}
