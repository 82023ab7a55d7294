import { chooseAction } from '../dialogs/pickers'
import type { ScriptPart } from '../platform'
import type { CardPaymentPlugin } from './cardSheet'

interface Choice {
  text: string
  prime?: string
  errorCode?: string
}

/** Stands in for the phone's payment sheet: offers the sandbox's test cards and failures. */
export const cardPayment: ScriptPart<CardPaymentPlugin> = {
  async pay({ price }) {
    const answer = await fetch(`${import.meta.env.VITE_PHONE_STAND_INS}cards`)
    const choices = (await answer.json()) as Choice[]
    const options = choices.map(({ text }) => text)
    const index = await chooseAction({ title: `Google Pay $${price}`, options })
    const choice = index === null ? undefined : choices[index]
    if (!choice) throw new Error('Canceled by User')
    if (choice.errorCode) throw Object.assign(new Error(choice.text), { code: choice.errorCode })
    return { prime: choice.prime && `${choice.prime}:${price}` } // the sandbox checks the price that was shown
  },
}
