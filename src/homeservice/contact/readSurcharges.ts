/*
 * Asks the backend how a carrier delivers the ordered items to a postal code, and turns the answer
 * into surcharges or 'notSent'. Errors from the request or from surchargesOf reject the promise,
 * so the caller has to handle them.
 */
import { mainGetRegionFarSend } from '@/backend/endpoints/services'
import { dataOf, type Id } from '@/backend/http'
import type { Carrier } from '../parts/orderSteps'
import { pricedItems, type Category } from '../parts/selection'
import { surchargesOf } from './contactRules'

/** What the carrier adds to the order for an address, unless it doesn't deliver there. */
export async function readSurcharges(ServiceId: Id, carrier: Carrier, PostalCode: string, ordered: Category[]) {
  // Items with a count of 0 are left out of the question.
  const PriceOptionIds = pricedItems(ordered).flatMap((item) => (item.num > 0 ? item.price_id : []))
  const question = { ServiceId, PostalCode, PriceOptionIds, ServiceProcessMode: carrier }
  const delivery = dataOf(await mainGetRegionFarSend(question))
  return delivery.NotSend === 1 ? 'notSent' : { delivery, surcharges: surchargesOf(delivery, ordered) }
}
