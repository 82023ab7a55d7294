import { computed, reactive, ref, watch } from 'vue'
import type { SavedCard } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { defaultCard, useSavedCards } from '../../payment/useSavedCards'

/** The saved card that a member pays with; null for another card, which is typed in at the cashier. */
export function useCardChoice() {
  const store = useAppStore()
  const cards = useSavedCards()
  const selectedCard = ref<SavedCard | null>(null)
  const creditCardSelectorSwitch = ref(false)
  /** The chosen card turned out to be deleted. */
  const isInvalid = ref(false)

  function setSelectedCard(card: SavedCard | null) {
    selectedCard.value = card
    isInvalid.value = false
    creditCardSelectorSwitch.value = false
  }

  watch(
    () => store.loginStatus,
    async (isMember) => isMember && setSelectedCard(defaultCard((await cards.initData()) ?? [])),
    { immediate: true },
  )

  return reactive({
    cards,
    hasCards: computed(() => cards.cardList.length > 0),
    selectedCard,
    isInvalid,
    creditCardSelectorSwitch,
    setSelectedCard,
  })
}

export type CardChoice = ReturnType<typeof useCardChoice>
