import { adSwitchState } from './adSwitches'
import { browserState } from './browser'
import { communityState } from './communities'
import { deviceState } from './device'
import { handOverState } from './handOver'
import { messageState } from './messages'
import { screenState } from './screens'
import { sessionState } from './session'
import { shared } from './state'

/** The central store. It can also be used outside components. */
export const useAppStore = shared(() => ({
  ...deviceState(),
  ...screenState(),
  ...sessionState(),
  ...adSwitchState(),
  ...communityState(),
  ...messageState(),
  ...browserState(),
  ...handOverState(),
}))
