import { ownPlugin } from '../platform'

export interface LiveStreamOptions {
  accessToken: string
  refreshToken: string
  /** Base URLs of the hosts that the player calls. */
  hosts: { core: string; chat: string; live: string }
}

interface LiveStreamPlugin {
  showLiveStreamList(options: LiveStreamOptions): Promise<void>
}

const LiveStream = ownPlugin<LiveStreamPlugin>('LiveStream')

/** Shows the live streams in a native player, which browsers lack. */
export const showLiveStreamList = (options: LiveStreamOptions): Promise<{ outcome: 'shown' | 'unavailable' }> =>
  LiveStream.showLiveStreamList(options).then(
    () => ({ outcome: 'shown' }),
    () => ({ outcome: 'unavailable' }),
  )
