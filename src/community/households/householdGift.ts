import { EnvConfig } from '@/base/env'
import { giftCheckServiceAccountHasSpecifyGift } from '@/backend/endpoints/services'
import { useAppStore } from '@/backend/store/appStore'
import { writeOnce } from '@/backend/writeOnce'
import { createOpenTabletSkipLogin, createSuccessOpenTablet } from './householdPopups'
import { fetchGift, requestExchangeGift } from '@/navigation/flows/gifts'

const redeem = writeOnce(
  (guid) => `household gift ${guid}`,
  requestExchangeGift,
  async (GiftGuid) => Boolean((await giftCheckServiceAccountHasSpecifyGift({ GiftGuid })).Data),
)

async function exchangeGift() {
  const guid = EnvConfig.HouseholdActivationGiftGuid
  const gift = await fetchGift(guid)
  await redeem(guid, gift)
  return gift.ListTicket?.length ?? 0
}

/** Redeems the gift for a first household. Resolves to its number of coupons, or to 0 if that fails. */
export const exchangeHouseholdGift = () => exchangeGift().catch(() => 0)

/** Redeems the gift after a sign-in. Returns a function that shows the result; call it on the home page. */
export function receiveHouseholdGift() {
  const tickets = exchangeHouseholdGift()
  return async () => {
    const count = await tickets
    if (count) createSuccessOpenTablet(useAppStore().personalInfo?.Name ?? '', count)
    else createOpenTabletSkipLogin()
  }
}
