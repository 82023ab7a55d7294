import { reactive, ref, type Ref } from 'vue'
import { listOf } from '@/base/data'
import { latestOnly } from '@/base/latestOnly'
import { payCards, type SavedCard } from '@/backend/endpoints/account'

export const defaultCard = (cards: SavedCard[]) => cards.find(({ isDefault }) => isDefault) ?? cards[0] ?? null

/** The brand's picture; none if the brand is unknown. */
export function getCardImage(brand: unknown) {
  if (typeof brand !== 'string' || !brand.trim() || brand === 'Unknown') return
  return `static/img/service/${encodeURIComponent(brand.trim().toLowerCase().replace(/\s/g, '-'))}.svg`
}

/** The member's saved cards. Nothing is loaded until `initData` is called, and a failed load keeps those that are known. */
export function useSavedCards(cardList: Ref<SavedCard[]> = ref([]), hasFailed = ref(false)) {
  const isLoading = ref(false)
  const begin = latestOnly()

  /** Resolves to the cards, or to null if they couldn't be loaded. */
  async function initData() {
    const isLatest = begin()
    isLoading.value = true
    const cards = await payCards()
      .then((answer) => listOf(answer.Data?.cards))
      .catch(() => null)
    if (isLatest()) {
      if (cards) cardList.value = cards
      hasFailed.value = !cards
      isLoading.value = false
    }
    return cards
  }

  return reactive({ cardList, isLoading, hasFailed, initData })
}

export type SavedCards = ReturnType<typeof useSavedCards>
