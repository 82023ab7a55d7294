import { useGameStore } from '../gameStore'

export const handOverPrize = () =>
  Object.assign(useGameStore(), {
    giftReceiveCaption: '我們會在收到資料後 14 個工作天內寄出。',
    isReceiverInformationRequired: true,
  })

export const handOverPickup = () =>
  Object.assign(useGameStore(), {
    giftReceiveCaption: '請在週末向交誼廳櫃檯出示本頁領取。',
    isReceiverInformationRequired: false,
  })
