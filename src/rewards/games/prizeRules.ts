import { timeOf } from '@/base/dates'
import type { GiftRecord } from '@/backend/endpoints/games'
import type { KeyOf } from '@/i18n/messages'
import type { t } from './texts'

type State = 'coupons' | 'points' | 'expired' | 'toFillIn' | 'filledIn' | 'other'

/** What kind of prize it is and, for a shipped one, whether the winner has said where it goes. */
export function stateOf(prize: GiftRecord, now: number): State {
  if (prize.GiftTypeId) return prize.GiftTypeId === 1 ? 'coupons' : prize.GiftTypeId === 2 ? 'points' : 'other'
  if (prize.Source !== 2) return 'other'
  if (prize.HasReceiverInformation || !prize.IsReceiverInformationRequired) return 'filledIn'
  return timeOf(prize.ExpireTime) > now ? 'toFillIn' : 'expired'
}

/** A prize of a state without a text has no link. */
export const linkText: Record<State, KeyOf<typeof t> | undefined> = {
  coupons: 'GameCenter.ViewReward',
  points: 'GameCenter.ViewReward',
  filledIn: 'GameCenter.ViewReward',
  expired: 'GameCenter.ExpiredGift',
  toFillIn: 'GameCenter.FillGiftInfo',
  other: undefined,
}
