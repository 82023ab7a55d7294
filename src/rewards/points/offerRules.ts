/*
 * Decides which marks an offer gets, how its quantity reads and which offers are services, with
 * the current time passed in by the caller.
 */
import { timeOf } from '@/base/dates'
import type { DiscountedService } from '@/backend/endpoints/bonus'
import type { TicketOffer } from '@/backend/endpoints/tickets'
import { t } from './texts'

const day = 86_400_000

export const isSoldOut = ({ HasIssuanceLimit, RemainingCount }: TicketOffer) => HasIssuanceLimit && RemainingCount <= 0
export const isNew = ({ Start }: TicketOffer, now: number) => now - timeOf(Start) < 7 * day
export const isEnding = ({ Due }: TicketOffer, now: number) => timeOf(Due) - now < 14 * day

type Prices = Pick<DiscountedService, 'DiscountedPrice' | 'OriginalPrice'>
/**
 * A missing price has to be ruled out first, since Number(null) and Number('') are 0 and would
 * pass as a discount.
 */
export const hasDiscount = ({ DiscountedPrice, OriginalPrice }: Prices) =>
  (DiscountedPrice ?? '') !== '' && Number(DiscountedPrice) < OriginalPrice

/** "2張" or, for an offer of several coupons, "2份". English words need a space. */
export function countOf(sets: number, { TicketCount }: TicketOffer, space = '') {
  const unit = t(TicketCount > 1 ? 'Quantifier.Serving' : 'Quantifier.Sheet', { count: sets })
  // A Chinese unit doesn't match \w, so it gets the caller's space.
  return `${sets}${/^\w/.test(unit) ? ' ' : space}${unit}`
}

export const serviceOffers = (offers: TicketOffer[]) => offers.filter(({ TicketType }) => TicketType === 'Service')
