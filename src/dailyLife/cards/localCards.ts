import { recordsOf } from '@/base/data'
import { $getLocalStorage, parseRecord, storePlain } from '@/base/storage'
import { isSameTile, tileOf, type CardKey } from '@/backend/cache/memberCards'
import { batchStore, deleteStoreString, insertStoreString } from '@/backend/cache/sqlite'
import { useAppStore } from '@/backend/store/appStore'

// What only this phone knows about the cards: their names, the recently used ones, and each store's preferred number.

const maxRecentCards = 4

/** Older versions stored some template ids as strings. */
const readKeys = (name: 'recentUseCards' | 'memberCardsTopList'): CardKey[] =>
  recordsOf(parseRecord<{ card_id: number | string; member_code: string }[]>(localStorage.getItem(name))).map(
    ({ card_id, member_code }) => ({ card_id: Number(card_id), member_code }),
  )

export function recordUse(card: CardKey) {
  const others = readKeys('recentUseCards').filter((other) => !isSameTile(other, card))
  storePlain('recentUseCards', [tileOf(card), ...others].slice(0, maxRecentCards))
}

/** The recently used tiles, latest first. Forgets the cards that are gone. */
export function getRecentUseCards<Card extends CardKey>(tiles: Card[]) {
  const recent = readKeys('recentUseCards').flatMap((used) => tiles.find((tile) => isSameTile(tile, used)) ?? [])
  storePlain('recentUseCards', recent.map(tileOf))
  return recent
}

export const preferredCodeOf = (templateId: number) =>
  readKeys('memberCardsTopList').find(({ card_id }) => card_id === templateId)?.member_code

export function setPreferredCard({ card_id, member_code }: CardKey) {
  const others = readKeys('memberCardsTopList').filter((other) => other.card_id !== card_id)
  storePlain('memberCardsTopList', [...others, { card_id, member_code }])
}

const byKey = 'card_id = ? and member_code = ?'

/** Names outlive their cards, so the new number may have a row already: it is replaced. */
export const writeDisplayName = ({ card_id, member_code }: CardKey, name: string, formerCode = member_code) =>
  batchStore([
    deleteStoreString('memberCardSetName', byKey, [card_id, formerCode]),
    deleteStoreString('memberCardSetName', byKey, [card_id, member_code]),
    insertStoreString('memberCardSetName', [card_id, member_code, name]),
  ])

/** The member's recipient name, which new cards and shared copies carry. Empty if there is none yet. */
export const postalName = () => $getLocalStorage('deviceName') || (useAppStore().personalInfo?.PostalName ?? '')
