import { shared, state } from './state'

const noInput = {
  buyerName: '',
  receiverName: '',
  receiverPhone: '',
  post_id: '',
  city: '',
  area: '',
  receiverDetailedAddress: '',
}

/** What was typed at the checkout, for the next visit to it. */
export const useServiceCheckoutStore = shared(() => {
  const [tempUserInput, setTempUserInput] = state(noInput)
  return { tempUserInput, setTempUserInput, clearTempUserInput: () => setTempUserInput(noInput) }
})
