import { ref, watch } from 'vue'
import type { SavedCard } from '@/backend/endpoints/account'
import { alertAndWait } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useSavedCards } from '../../../payment/useSavedCards'
import { t } from './texts'

/** Lets the member choose a saved card. `CreditCardSelector` draws the sheet. */
export function useCardChoice() {
  const cards = useSavedCards()
  const creditCardSelectorSwitch = ref(false)
  const amountToPay = ref(0)
  let answer: ((card: SavedCard | null | undefined) => void) | undefined

  watch(creditCardSelectorSwitch, (isOpen) => isOpen || answer?.(undefined))

  async function loadCards() {
    const saved = await whileWaiting(cards.initData())
    if (!saved) throw new Error("The saved cards can't be loaded")
    return saved
  }

  function ask() {
    creditCardSelectorSwitch.value = true
    return new Promise<SavedCard | null | undefined>((resolve) => (answer = resolve))
  }

  /** Null for another card, which is typed in at the cashier; undefined if the member closes the sheet. */
  async function chooseCard(amount: number): Promise<SavedCard | null | undefined> {
    amountToPay.value = amount
    if (!(await loadCards()).length) return null
    try {
      for (;;) {
        const card = await ask()
        // The member may have deleted the card on the web site meanwhile.
        if (!card || (await loadCards()).some(({ guid }) => guid === card.guid)) return card
        await alertAndWait({
          alertTitle: t('ServiceOrderDetail.CreditCardNotExistTitle'),
          alertText: t('ServiceOrderDetail.CreditCardNotExistText'),
        })
      }
    } finally {
      answer = undefined
      creditCardSelectorSwitch.value = false
    }
  }

  return {
    cards,
    creditCardSelectorSwitch,
    amountToPay,
    chooseCard,
    submitCard: (card: SavedCard | null) => answer?.(card),
  }
}
