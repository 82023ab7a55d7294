/*
 * Puts sample prizes into the game store: one that asks for a receiver and one that doesn't.
 */
import { useGameStore } from '../gameStore'

export const handOverPrize = () =>
  useGameStore().$patch({
    giftReceiveCaption: '我們會在收到資料後 14 個工作天內寄出。',
    isReceiverInformationRequired: true,
  })

export const handOverPickup = () =>
  useGameStore().$patch({
    giftReceiveCaption: '請在週末向交誼廳櫃檯出示本頁領取。',
    isReceiverInformationRequired: false,
  })
