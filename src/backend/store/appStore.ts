import { createPinia, defineStore } from 'pinia'
import { browserState } from './browser'
import { communityState } from './communities'
import { deviceState } from './device'
import { handOverState } from './handOver'
import { messageState } from './messages'
import { screenState } from './screens'
import { sessionState } from './session'

export const pinia = createPinia()

const defineAppStore = defineStore('app', () => ({
  ...deviceState(),
  ...screenState(),
  ...sessionState(),
  ...communityState(),
  ...messageState(),
  ...browserState(),
  ...handOverState(),
}))

/** The one store that every screen shares; it can also be used outside components. */
export const useAppStore = () => defineAppStore(pinia)
