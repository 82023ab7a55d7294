import { defineStore } from 'pinia'
import { adSwitchState } from './adSwitches'
import { browserState } from './browser'
import { communityState } from './communities'
import { deviceState } from './device'
import { handOverState } from './handOver'
import { messageState } from './messages'
import { screenState } from './screens'
import { sessionState } from './session'

/** The central store. It can also be used outside components. */
export const useAppStore = defineStore('app', () => ({
  ...deviceState(),
  ...screenState(),
  ...sessionState(),
  ...adSwitchState(),
  ...communityState(),
  ...messageState(),
  ...browserState(),
  ...handOverState(),
}))
