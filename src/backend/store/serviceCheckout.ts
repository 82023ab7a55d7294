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

/** The checkout form's draft, kept for the next visit. */
export const useServiceCheckoutStore = shared(() => {
  const [tempUserInput, setTempUserInput] = state(noInput)
  return { tempUserInput, setTempUserInput, clearTempUserInput: () => setTempUserInput(noInput) }
})
