/*
 * Decides which service tiles the home page shows and how their counts read. displayItems joins
 * the fixed table of services with the counts from the server, moves those with a count above zero
 * to the front and cuts the list to DISPLAY_COUNT. The resulting tiles carry the route and the
 * analytics label that a tap needs.
 */
import Archive from '~icons/tabler/archive'
import type { ServiceBadge } from '@/backend/endpoints/communities'
import type { KeyOf } from '@/i18n/messages'
import type { Icon } from '@/ui/icons'
import type { t } from './texts'

interface HomeService {
  serviceId: number
  /** A tile shows its icon or its tag. */
  icon?: Icon
  /**
   * Stands in for the icon, as with the announcements.
   */
  tagKey?: KeyOf<typeof t>
  unitKey: KeyOf<typeof t>
  routeName: 'billList' | 'postal' | 'announcementList' | 'collectionPayment'
  eventName: string
}

/**
 * The order matters: sorting is stable, so services that are alike in having or lacking something
 * waiting keep their places here.
 */
export const homeServices: HomeService[] = [
  { serviceId: 2, icon: 'receipt', unitKey: 'Home.CommunityInfo.Unit.Fee', routeName: 'billList', eventName: '管理費' },
  { serviceId: 49, icon: 'package', unitKey: 'Home.CommunityInfo.Unit.Postal', routeName: 'postal', eventName: '包裹' },
  {
    serviceId: 46,
    tagKey: 'Home.CommunityInfo.Tag.Announcement',
    unitKey: 'Home.CommunityInfo.Unit.Announcement',
    routeName: 'announcementList',
    eventName: '公告',
  },
  {
    serviceId: 48,
    icon: Archive,
    unitKey: 'Home.CommunityInfo.Unit.CollectionPayment',
    routeName: 'collectionPayment',
    eventName: '寄放物品',
  },
]

export const DISPLAY_COUNT = 2

/** The tiles of the services that the community has; those with something waiting come first. */
export const displayItems = (counts: Pick<ServiceBadge, 'Id' | 'Count'>[]) =>
  homeServices
    .flatMap((service) => {
      // Compared as text, so 49 and '49' are the same service.
      const entry = counts.find(({ Id }) => String(Id) === String(service.serviceId))
      // A service without an entry gets no tile, whereas an entry without a count gets one that
      // shows 0.
      return entry ? [{ ...service, count: entry.Count || 0 }] : []
    })
    .sort((a, b) => Number(b.count > 0) - Number(a.count > 0))
    .slice(0, DISPLAY_COUNT)

export type ServiceTile = ReturnType<typeof displayItems>[number]

/**
 * 9 stays '9', and 10 becomes '9+'.
 */
export const formatCount = (count: number) => (count > 9 ? '9+' : String(count))
