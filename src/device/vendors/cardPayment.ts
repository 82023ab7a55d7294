import { ownPlugin } from '../platform'

interface CardPaymentPlugin {
  /** Resolves however the user leaves the sheet. */
  pay(options: { price: string }): Promise<{ prime?: string }>
}

const CardPayment = ownPlugin<CardPaymentPlugin>('CardPayment')

/** Asks for a card on the phone's own sheet, and gives the token with which it is charged. Browsers have no such sheet. */
export const askForCard = async (price: string) => (await CardPayment.pay({ price })).prime
