import { memberState, shared } from '@/backend/store/state'

/** What the game center hands to the page that asks for a prize's receiver. */
export const useGameStore = shared(() => {
  const [giftReceiveCaption] = memberState('')
  const [isReceiverInformationRequired] = memberState(false)
  return { giftReceiveCaption, isReceiverInformationRequired }
})
