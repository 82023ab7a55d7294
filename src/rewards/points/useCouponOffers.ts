/*
 * Fills pages of service offers from a mixed list, with the offset in the unfiltered list as the
 * cursor.
 */
import { listOf } from '@/base/data'
import { ticketBonusBuyableTicket, type TicketOffer } from '@/backend/endpoints/tickets'
import { dataOf } from '@/backend/http'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { serviceOffers } from './offerRules'

const pageSize = 10
const maxRequests = 10

/** Other offers lie between those for home services, so one page can take several requests. */
export async function searchExchangeTickets(start = 0) {
  const items: TicketOffer[] = []
  let offset = start
  // Stops after 10 requests even if few or no services turned up; the returned offset lets the
  // list go on.
  for (let request = 0; request < maxRequests && items.length < pageSize; request++) {
    const offers = listOf(dataOf(await ticketBonusBuyableTicket(offset, pageSize)).Exchanges)
    items.push(...serviceOffers(offers))
    // Counts the dropped offers too, or the next request would repeat some.
    offset += offers.length
    if (offers.length < pageSize) return { items, next: null }
  }
  return { items, next: offset }
}

export const useCouponOffers = (onError: () => unknown) =>
  usePagedLoad(searchExchangeTickets, { id: ({ Id }) => Id, onError })
