import { giftExchangeOfficialGiftAndUpdateReceivedGift, giftGetOfficialGiftByGUID } from '@/backend/endpoints/gifts'
import { serviceAccountSetGetServiceAccountTransferGiftGuid } from '@/backend/endpoints/memberAccounts'

/** Fetches everything that the finished upgrade brings. Fails when there is nothing to fetch. */
export async function memberUpgradeReceiveGift() {
  const { data: answer } = await serviceAccountSetGetServiceAccountTransferGiftGuid()
  const guid = answer.Data
  if (!guid) throw new Error('No upgrade gift')
  const { data: gifts } = await giftGetOfficialGiftByGUID(guid)
  const tickets = gifts.Data?.[0]?.ListTicket ?? []
  if (!tickets.length) throw new Error('The upgrade gift is empty')
  const { data } = await giftExchangeOfficialGiftAndUpdateReceivedGift({
    guid,
    listTicketId: tickets.map(({ Id }) => Id),
  })
  if (data.Status !== 1) throw new Error('The upgrade gift was refused')
}
