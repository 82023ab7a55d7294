import { memberState, shared } from '@/backend/store/state'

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
  const [tempUserInput, setTempUserInput] = memberState(noInput)
  return { tempUserInput, setTempUserInput, clearTempUserInput: () => setTempUserInput({ ...noInput }) }
})
