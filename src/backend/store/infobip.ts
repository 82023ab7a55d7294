import { shared, state } from './state'

/** Whether the push vendor's SDK is initialised. It isn't called before that. */
export const useInfobipStore = shared(() => {
  const [isInfobipInit, setIsInfobipInit] = state(false)
  return { isInfobipInit, setIsInfobipInit }
})
