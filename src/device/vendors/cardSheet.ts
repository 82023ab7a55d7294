import { ownPlugin } from '../platform'

export interface CardPaymentPlugin {
  /** Rejects with "Canceled by User" when the user dismisses the sheet. */
  pay(options: { price: string }): Promise<{ prime?: string }>
}

type CardAnswer = { outcome: 'token'; prime: string } | { outcome: 'noToken' | 'cancelled' | 'unavailable' | 'failed' }

const CardPayment = ownPlugin<CardPaymentPlugin>(
  'CardPayment',
  import.meta.env.VITE_PHONE_STAND_INS ? async () => (await import('./cardSheet.web')).cardPayment : undefined,
)

/** Shows the phone's payment sheet and returns the token with which the back end charges the chosen card. */
export async function askForCard(price: string): Promise<CardAnswer> {
  try {
    const { prime } = await CardPayment.pay({ price })
    return prime ? { outcome: 'token', prime } : { outcome: 'noToken' }
  } catch (error) {
    if (!(error instanceof Error)) return { outcome: 'failed' }
    if (error.message === 'Canceled by User') return { outcome: 'cancelled' }
    const isMissing = 'code' in error && (error.code === 'UNIMPLEMENTED' || error.code === 'UNAVAILABLE')
    return { outcome: isMissing ? 'unavailable' : 'failed' }
  }
}
