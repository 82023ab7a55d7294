import { defineStore } from 'pinia'
import { ref } from 'vue'

/** Whether the push vendor's SDK is initialised. It isn't called before that. */
export const useInfobipStore = defineStore('infobip', () => {
  const isInfobipInit = ref(false)
  return { isInfobipInit }
})
