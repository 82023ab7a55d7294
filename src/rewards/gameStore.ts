import { defineStore } from 'pinia'
import { memberRef } from '@/backend/store/state'

/** What the game center hands to the page that asks for a prize's receiver. */
export const useGameStore = defineStore('game', () => {
  const giftReceiveCaption = memberRef('')
  const isReceiverInformationRequired = memberRef(false)
  return { giftReceiveCaption, isReceiverInformationRequired }
})
