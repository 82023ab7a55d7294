/*
 * Finds out where a coupon can be used and opens that part of the storefront. A coupon for one
 * service leads to that service, and one for several leads to a category that the member's region
 * offers. If the services are unknown or the lookup fails, the general list opens. Only a lookup
 * that succeeds without finding a category ends in an alert.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { listOf } from '@/base/data'
import { mainGetMainByRegionV2 } from '@/backend/endpoints/services'
import { ticketGetTicketInfoWithServiceNameInfo, type UnusedTicket } from '@/backend/endpoints/tickets'
import { listFrom, url, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { findRegion } from '@/homeservice/catalogue/region'
import { $alert } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { openWebPage } from '@/shell/webPages'
import { t } from './texts'

/** The first of the region's main categories that accepts the coupon. */
async function findCategory(accepted: Id[]) {
  // Both sides are compared as text, so 12 and '12' match.
  const types = accepted.map(String)
  const DefaultCommunityId = useAppStore().defaultCommunity?.id ?? null
  const answer = await mainGetMainByRegionV2({ RegionId: await findRegion(), DefaultCommunityId, IsApp: true })
  // The order of the host's answer decides, not that of the coupon's services.
  return listFrom(answer).find(({ typeParent }) => types.includes(String(typeParent)))?.typeParent
}

/** Where a coupon can be used: a path of the storefront, or null if nowhere in the member's region. */
async function findTarget({ TicketId }: UnusedTicket) {
  const [info] = listFrom(await ticketGetTicketInfoWithServiceNameInfo(TicketId))
  const services = listOf(info?.ListServiceNameInfo)
  const [service, ...others] = services
  if (!service) return 'serviceList'
  if (!others.length) return url`category/-1/${service.ServiceId}` + '?isFromTicket=1'
  const category = await findCategory(services.map(({ TypeParent }) => TypeParent))
  // Compared with `undefined` rather than tested for truth, so a category with the id 0 would
  // still open.
  return category === undefined ? null : url`serviceList?category=${category}`
}

/** Opens the storefront where the coupon can be used. */
export function useTicketTarget(close: () => void) {
  const { run } = useAction(
    async (ticket: UnusedTicket) => {
      void $firebaseLogEvent('優惠券', '立即使用')
      // The fallback keeps a failed request apart from null, which alone means that the region has
      // no place for the coupon.
      const path = await findTarget(ticket).catch(() => 'serviceList')
      return () => {
        close()
        if (path === null) $alert(t('TicketDetail.UnavailableRegion'))
        else return openWebPage(EnvConfig.ECommerceWebURI + path)
      }
    },
    { spinner: true },
  )
  return run
}
