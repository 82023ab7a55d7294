import { toRefs, watch } from 'vue'
import type { SavedCard } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { defaultCard, useSavedCards } from '../../payment/useSavedCards'
import type { Checkout } from '../checkoutState'

/** Loads a member's saved cards into the checkout, and starts with the one picked earlier, else the default. */
export function useCheckoutCard(checkout: Checkout) {
  const store = useAppStore()
  const { cardList, hasFailed } = toRefs(checkout.creditCardSelector)
  const cards = useSavedCards(cardList, hasFailed)

  /** Null for another card, which is typed in at the cashier. */
  function setSelectedCard(card: SavedCard | null) {
    checkout.creditCardSelector.selectedCard = card
    checkout.orderTempData.cardGuid = card?.guid ?? null
    checkout.payment.checkValid = null
    checkout.creditCardSelectorSwitch = false
  }

  async function loadCards() {
    await cards.initData()
    const saved = cards.cardList
    const { cardGuid } = checkout.orderTempData
    checkout.creditCardSelector.selectedCard =
      cardGuid === undefined ? defaultCard(saved) : (saved.find(({ guid }) => guid === cardGuid) ?? null)
  }

  watch(
    () => store.loginStatus,
    (isMember) => isMember && loadCards(),
    { immediate: true },
  )

  return { cards, setSelectedCard }
}
