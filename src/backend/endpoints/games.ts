import { main } from '../main'

export const gameGiftRecordUnfilledExists = () =>
  main.get<{ AnyUnfilled: boolean }>('/v4/Game/GiftRecord/Unfilled/Exists', { scheme: 'CommunityUserToken' })
