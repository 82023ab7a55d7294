import { toRef, watch } from 'vue'
import type { SavedCard } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { defaultCard, useSavedCards } from '../../payment/useSavedCards'
import type { Checkout } from '../checkoutState'

/** Loads a member's saved cards into the checkout, and starts with the default one. */
export function useCardChoice(checkout: Checkout) {
  const store = useAppStore()
  const cards = useSavedCards(toRef(checkout.creditCardSelector, 'cardList'))

  /** Null for another card, which is typed in at the cashier. */
  function setSelectedCard(card: SavedCard | null) {
    checkout.creditCardSelector.selectedCard = card
    checkout.payment.checkValid = null
    checkout.creditCardSelectorSwitch = false
  }

  watch(
    () => store.loginStatus,
    async (isMember) => isMember && setSelectedCard(defaultCard((await cards.initData()) ?? [])),
    { immediate: true },
  )

  return { cards, setSelectedCard }
}
