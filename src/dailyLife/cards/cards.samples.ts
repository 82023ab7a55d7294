/*
 * Waits for one read of the card list, returning nothing.
 */
import { cardGetCardList } from '@/backend/cache/memberCards'

export async function cacheMemberCards() {
  await cardGetCardList()
}
