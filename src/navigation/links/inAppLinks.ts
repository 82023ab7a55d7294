import { $getURLParameter, decodeAgain } from '@/base/queryParameters'
import { useAppStore } from '@/backend/store/appStore'
import { openInSystem } from '@/device/openAddress'
import { openInMainView } from '@/shell/router/screens'
import type { Entry } from '@/shell/webPages'
import { showSaveLink } from '../browser/referrerToast'
import { openTarget } from './pageCodes'
import { forMembers, type Target } from './targets'
import type { Source } from './webTargets'
import { openVendorRoom, transferConsultation } from '../flows/vendorConsultations'

/** The names of params1, params2 and params3, by page code. */
const names = new Map(
  Object.entries({
    adDetail: ['id'],
    LS_A_Clist: ['region', 'type', 'mainTab'],
    LS_A_Intro: ['s_id', 'channel', 'referrer'],
    LS_A_Mode: ['s_mode', 'channel', 'referrer'],
    LS_A_Option: ['s_id', 'channel', 'referrer'],
    consultOption: ['s_id'],
    quickConsultation: ['s_id'],
    serviceOrderList: ['tab'],
    serviceOrderDetail: ['orderId'],
    Ann: ['ann_id'],
    postal: ['tab'],
    Col: ['tab'],
    vote: ['voteId'],
    Comm: ['link'],
    readingRoom: ['link'],
    quiz: ['quizId'],
    Ticket_GET: ['Guid'],
    myBonus: ['tab'],
    redeemCoupons: ['couponId'],
    game: ['gameId', 'gameType'],
    appointedStore: ['keyword'],
    PlusPay: ['entrance'],
    easylife: ['tab', 'id'],
    zoduzavo: ['tab', 'id'],
    'campaign-banner': ['pageId'],
    linkRule: ['linkType', 'link', 'title'],
    supplierConsultation: ['serviceId', 'orderId'],
    transferConsultorder: ['serviceId', 'fields'],
    thirdPartyLink: ['link'],
  }),
)

const ownTargets = new Map<string, Target>([
  ['supplierConsultation', forMembers(({ serviceId, orderId }) => openVendorRoom(serviceId, orderId))],
  ['transferConsultorder', forMembers(({ serviceId, fields }) => transferConsultation(serviceId, fields))],
  ['thirdPartyLink', ({ link }) => link && openInSystem(link)],
])

/** They ask before they act for a stranger's page, but not for our own. Neither opens an address from the link. */
const askingCodes = ['intercom', 'quickConsultation']

/**
 * Opens the app page that a web page requests by loading app_redirect.html. `isOurs`: only pages of our own sites have led
 * there.
 */
export async function inAppLinkRedirect(
  address: string,
  { entryPoint = 'app_redirect', entryDetail }: Entry = {},
  isOurs = false,
) {
  const read = (name: string) => decodeAgain($getURLParameter(name, address) ?? '')
  const code = $getURLParameter('page', address) ?? ''
  const values = names.get(code)?.map((name, place) => [name, read(`params${place + 1}`)]) ?? []
  const isOpened = await openInMainView(() => {
    showSaveLink(read('referrer'), read('title'))
    const trusted = isOurs && askingCodes.includes(code)
    const source: Source = { from: 'webPage', entryPoint, entryDetail, trusted }
    return openTarget(code, Object.fromEntries(values), source, ownTargets)
  })
  // The user stays with an order. The web page has nothing to show but "please wait".
  if (!isOpened) for (const browser of useAppStore().shownBrowsers) browser.close()
}
