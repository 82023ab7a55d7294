import { shared, state } from './state'

/** Whether the push vendor's SDK stands ready; until then it is asked nothing. */
export const useInfobipStore = shared(() => {
  const [isInfobipInit, setIsInfobipInit] = state(false)
  return { isInfobipInit, setIsInfobipInit }
})
