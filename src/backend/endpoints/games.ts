import { apiRequest } from '../hosts'

const { member } = apiRequest

export const gameGiftRecordUnfilledExists = () =>
  member.get<{ AnyUnfilled: boolean }>('/v4/Game/GiftRecord/Unfilled/Exists')
