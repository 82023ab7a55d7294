/*
 * Claims the gift in three requests that build on each other: the GUID from the first finds the
 * gift, and the ticket ids in that gift go into the exchange.
 */
import { giftExchangeOfficialGiftAndUpdateReceivedGift, giftGetOfficialGiftByGUID } from '@/backend/endpoints/gifts'
import { serviceAccountSetGetServiceAccountTransferGiftGuid } from '@/backend/endpoints/memberAccounts'
import { dataOf } from '@/backend/http'

/** Claims all gifts for the finished upgrade. Rejects if there are none. */
export async function memberUpgradeReceiveGift() {
  const guid = dataOf(await serviceAccountSetGetServiceAccountTransferGiftGuid())
  // An empty list leaves `gift` undefined, which the check below rejects just like a gift without
  // tickets.
  const [gift] = dataOf(await giftGetOfficialGiftByGUID(guid))
  if (!gift?.ListTicket?.length) throw new Error('The upgrade gift is empty')
  const listTicketId = gift.ListTicket.map(({ Id }) => Id)
  await giftExchangeOfficialGiftAndUpdateReceivedGift({ guid, listTicketId })
}
