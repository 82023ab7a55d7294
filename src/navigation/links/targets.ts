/*
 * Maps page codes, the names that links use for the app's pages and actions, to functions that
 * open them. `openPageCode` drops empty values, looks the code up and calls its target with the
 * values and the link's source; a code without a target leads to the update prompt. Wrappers
 * around a target add conditions such as being signed in or online, and they read the store when
 * the link is followed, not when the table is built. Some targets also look at the source, because
 * pushes and deep links are treated differently from in-app content.
 */
import { EnvConfig } from '@/base/env'
import { isPageIn, type SimplePageName } from '@/base/pagePaths'
import { announcementComIds } from '@/backend/endpoints/announcements'
import { votingVotingCommunities } from '@/backend/endpoints/votes'
import { url } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $appUpdateConfirm, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { isJoinedCommunity } from '@/shell/router/guards'
import { $noCommunityConfirm, membershipConfirm } from '@/shell/dialogs/invitations'
import { signInFor } from '@/shell/router/screens'
import { activePage, backPage, frontRouter, goHome, isAbove, openPage } from '@/shell/router/views'
import { pageRequests } from '../browser/pageRequests'
import { $replaceCommitteeUrl } from '../browser/sites'
import { openConsultOption, startQuickConsultation } from '../flows/consultations'
import { getGift } from '../flows/gifts'
import { openLogistics } from '../flows/homeServices'
import { goIntercomPage } from '../flows/intercom'
import { t } from '../texts'
import { openStorefront, openWeb, type Source } from './webTargets'

/** A link's parameters: `{ ann_id: '12' }`. Empty counts as missing. */
export type Values = Partial<Record<string, string>>

/**
 * Opens one kind of link. The result is handed back to the caller of `openPageCode`: often a
 * promise, but undefined or an empty value when the link lacks what it needs and nothing opens.
 */
export type Target = (values: Values, source: Source) => unknown

/**
 * Signed-out users are sent to `signInFor` with a callback that holds the same values and source,
 * so the link they followed isn't lost on the way.
 */
export const forMembers =
  (open: Target): Target =>
  (...link) =>
    useAppStore().loginStatus ? open(...link) : signInFor(membershipConfirm, () => open(...link))

/**
 * In the table this wraps `forMembers` and not the other way round, so that offline users get the
 * connection message before they are asked to sign in.
 */
const whenOnline =
  (open: Target): Target =>
  (...link) =>
    useAppStore().onLineType ? open(...link) : $disconnectionShowToast()

/**
 * Ignores the link's values and source, so it suits pages that take no parameters.
 */
const page = (name: SimplePageName) => () => openPage(name)

const nothing = () => undefined

/** For pushes and deep links, users without a community are asked to activate one; in-app content opens directly. */
const isFromOutside = ({ from }: Source) => from === 'push' || from === 'link'

/** Links name a list's tab by letter or by number. */
const tabOf = (name = '') => String(Math.max(0, ['A', 'B', 'C'].indexOf(name), ['0', '1', '2'].indexOf(name)))

/** Opens an announcement in one of the member's communities. */
async function openAnnouncement(id: string) {
  // A failed request becomes null and ends like an answer without communities: the list opens
  // instead of the announcement.
  const answer = await whileWaiting(announcementComIds(id)).catch(() => null)
  const comIds = answer?.Data?.ComIds ?? []
  if (!comIds.length) return openPage('announcementList')
  // A single community is taken as it is. Among several, the first joined one counts; if none is
  // joined, `comId` is undefined and the detail page opens without it.
  const comId = comIds.length > 1 ? comIds.find(isJoinedCommunity) : comIds[0]
  return openPage('announcementDetail', { id, comId })
}

/** Picks the most likely of the communities that hold a vote: the one that the push has named, unless it was left. */
async function communityOfVote(VotingId: string, ComId = '') {
  // A community that the member has left is dropped here, so it can't be used as the last resort
  // below either.
  const named = isJoinedCommunity(ComId) ? ComId : undefined
  const answer = await whileWaiting(votingVotingCommunities({ VotingId })).catch(() => null)
  const comIds = answer?.Data?.ComIds ?? []
  const { defaultCommunity, selectedCommunity } = useAppStore()
  const likely = [named, defaultCommunity?.id, selectedCommunity?.id]
  // The first candidate that holds the vote wins. If the push names A, the default is B and the
  // answer lists B and C, the result is B. If the answer lists just C, it is C. After a failed
  // request the list is empty and the named community remains.
  return likely.find((id) => id && comIds.includes(id)) ?? comIds[0] ?? named
}

/** Tab 0 is the residents' questions, tab 1 the articles. If the page is open, only its tab changes. */
function openStation(tab: '0' | '1') {
  // Both sides are compared as numbers and a missing tab counts as 0, so a link to tab 0 does
  // nothing on a page that was opened without a tab.
  const { name, params } = frontRouter().currentRoute
  if (name !== 'informationStation' || Number(params.tab ?? 0) !== Number(tab))
    return openPage('informationStation', { tab }, { inPlace: true })
}

const openArticle = (link: string, source: Source) => openWeb(EnvConfig.CMSUrl + $replaceCommitteeUrl(link), source)

const openQuiz = forMembers(({ quizId = '' }, source) =>
  openWeb(EnvConfig.QuizWebUrl + url`quiz/detail/${quizId}`, source),
)

/** A coupon's page normally lies above the points page, unless a link opened it directly. */
function openPoints() {
  // Going back reuses the points page below the coupon. A coupon that was opened directly has no
  // such page, so the second branch opens one. On the points page itself nothing happens.
  const name = activePage()
  if (name === 'redeemCoupons' && isAbove('/myBonus')) backPage()
  else if (name !== 'myBonus') return openPage('myBonus')
}

/**
 * Sets the store's flag before the page opens. Without an icon the parameter is the word `no`, not
 * a missing value.
 */
const openTools: Target = ({ tab = '0', id = 'no' }) => {
  useAppStore().isPageUseParam.zoduzavoList = true
  return openPage('zoduzavoList', { tabNum: tab, iconId: id, forceEdit: 'no' })
}

/** A member card can't be shown without its code. */
const openCard: Target = ({ id, memberCode }) =>
  id && (id !== '999' || memberCode)
    ? openPage('memberCardDetail', { cardId: id, memberCode })
    : openPage('memberCards')

/**
 * Type `1` has a path of its own: type 1, game 5 and serial number X give `scratchcard/5/X`. Other
 * types are used in the path as they are.
 */
const openGame: Target = ({ gameId, gameType, serialNum }, source) => {
  if (!gameId || !gameType) return openPage('gameCenter')
  // The game centre opens without being awaited, so the membership question doesn't wait for it.
  // Unlike in `forMembers`, no callback is passed on, so the game isn't remembered for after the
  // sign-in.
  if (!useAppStore().loginStatus) {
    void openPage('gameCenter')
    return membershipConfirm()
  }
  const path = url`${gameType === '1' ? 'scratchcard' : gameType}/${gameId}`
  return openWeb(EnvConfig.GameWebUrl + path + (serialNum ? url`/${serialNum}` : ''), source)
}

const openMessages: Target = ({ ComId }) => openPage('myMsg', {}, { query: { comId: ComId }, inPlace: true })

/** Every page and action that links can name, by its page code. */
const targets = new Map<string, Target>(
  Object.entries<Target>({
    index: () => goHome({ animate: true }),
    profile: page('profile'),
    Self: forMembers(page('profileEdit')),
    More: page('appInfo'),
    login: page('barcode'),
    inviteFamily: page('inviteFamily'),
    // Without an id the expression ends at the missing value and nothing opens. Other targets
    // below use the same pattern.
    adDetail: ({ id }) => id && openPage('adDetail', { BdId: id }),
    'campaign-banner': ({ pageId }) => openPage('campaignBanner', { pageId }),

    // Home services
    LS_A: nothing,
    // The defaults keep `undefined` out of the address when a link names just some of the filters.
    LS_A_Clist: ({ region = '', type = '', mainTab = '' }, source) =>
      openStorefront(url`serviceList?regionId=${region}&category=${type}&mainTab=${mainTab}`, source),
    LS_A_Intro: ({ s_id }, source) => s_id && openStorefront(url`category/-1/${s_id}`, source),
    LS_A_Mode: ({ s_mode }, source) => s_mode === 'logistics' && openLogistics(source),
    LS_A_Option: whenOnline(({ s_id }, source) => s_id && openStorefront(url`category/-1/${s_id}/purchase`, source)),
    consultOption: whenOnline(forMembers(({ s_id }, source) => s_id && openConsultOption(s_id, source))),
    quickConsultation: whenOnline(
      forMembers(
        ({ s_id }, { trusted }) =>
          s_id && startQuickConsultation(s_id, { question: trusted ? undefined : t('Links.SendConsultation') }),
      ),
    ),
    serviceOrderList: forMembers(({ tab }, source) =>
      openWeb(`${EnvConfig.ECommerceWebURI}member/orderList/${(Number(tab) || 0) + 1}`, source),
    ),
    serviceOrderDetail: forMembers(
      ({ orderId }, source) => orderId && openWeb(EnvConfig.ECommerceWebURI + url`member/order/${orderId}`, source),
    ),
    LS_S: nothing,
    LS_S_Intro: nothing,
    LS_S_Commodity: nothing,
    LS_S_List: nothing,
    LS_G_Commodity: nothing,
    LS_G_List: nothing,

    // The community
    communityMain(_, source) {
      if (useAppStore().comInfo?.length) return openPage('communityMain')
      // The question gets the page as its callback, while in-app content goes straight to the
      // empty state.
      return isFromOutside(source) ? $noCommunityConfirm(page('communityMain')) : openPage('communityEmpty')
    },
    Ann: ({ ann_id }) => (ann_id ? openAnnouncement(ann_id) : openPage('announcementList')),
    Cal: page('calendar'),
    // The default is the text `null`, not a missing value. `B` and `1` both give tab `1`; an
    // unknown or missing tab gives `0`.
    postal: ({ tab, ComId = 'null' }) => openPage('postal', { comId: ComId, tab: tabOf(tab) }, { inPlace: true }),
    Col: ({ tab, ComId }) =>
      openPage('collectionPayment', { tab: tabOf(tab) }, { query: { comId: ComId }, inPlace: true }),
    Msg: openMessages,
    CommunityPushNotification: openMessages,
    Res: page('facilityList'),
    async vote({ voteId, ComId }, { from }) {
      const { name, params } = frontRouter().currentRoute
      // Opening the list would take the user away from the vote, so a second link to the same one
      // is ignored.
      if (voteId && isPageIn(name, ['voteDetail', 'voting']) && params.id === voteId) return // being cast already
      // The lookup costs a request and is made just for pushes that name a vote. Other links pass
      // on their community unchecked.
      const comId = voteId && from === 'push' ? await communityOfVote(voteId, ComId) : ComId
      return openPage('voteList', {}, { query: { voteId, comId } })
    },
    feedback: page('feedbackList'),
    rulesDetail: page('rulesList'),
    Gas: page('communityGas'),
    Com_Store: page('communityStoreList'),
    intercom: whenOnline((_, source) => goIntercomPage(source)),
    bill: ({ id, ComId }) =>
      id
        ? openPage('billDetail', { billId: id }, { query: { comId: ComId } })
        : openPage('billList', {}, { query: { comId: ComId } }),
    payment: nothing,

    // The information station
    Comm: ({ link, tab }, source) =>
      link && !/^[01]$/.test(link) ? openArticle(link, source) : openStation((link ?? tab) === '1' ? '1' : '0'),
    // A link here is an article even if it is `0` or `1`, which `Comm` reads as tabs.
    readingRoom: ({ link }, source) => (link ? openArticle(link, source) : openStation('1')),
    // The sign-in belongs to the quiz alone: without an id, signed-out users reach the questions
    // too.
    quiz: (values, source) => (values.quizId ? openQuiz(values, source) : openStation('0')),

    // Rewards
    Ticket_GET: ({ Guid }) => Guid && getGift(Guid),
    myTickets: forMembers(page('myTickets')),
    myBonus: forMembers(({ tab }) => openPage('myBonus', { tab }, { inPlace: true })),
    redeemCoupons: forMembers(({ couponId }) =>
      couponId ? openPage('redeemCoupons', { couponId }, { inPlace: true }) : openPoints(),
    ),
    profilePoint: nothing,
    game: openGame,
    officialStores: page('officialStoreList'),
    appointedStore(values, source) {
      const open: Target = ({ keyword }) =>
        keyword ? openPage('appointedStoreSearch', { keyword }) : openPage('appointedStoreList')
      // The same target gets the sign-in step for pushes and deep links and goes without it inside
      // the app.
      return (isFromOutside(source) ? forMembers(open) : open)(values, source)
    },
    PlusPay: forMembers(({ entrance = '0' }) =>
      pageRequests.plusPay ? pageRequests.plusPay.entrance(entrance).catch(nothing) : $appUpdateConfirm(),
    ),

    // Daily life
    easylife: openTools,
    zoduzavo: openTools,
    mCard: openCard,
    GSP_v2: page('gasStationPrice'),
    invoice: page('zoduzavoInvoice'),
    invoice_v2: page('zoduzavoInvoiceV2'),
    invoice_v2_award: page('zoduzavoInvoiceAward'),
  }),
)

/** "linkRule" is a page code too; it wraps the numeric link rules. */
export const isPageCode = (code: string) => code === 'linkRule' || targets.has(code)

/** Opens a page code's target. `more` adds codes that only one kind of link has. */
export function openPageCode(code: string, values: Values, source: Source, more?: Map<string, Target>) {
  // `more` comes first, so it can replace a shared target as well as add one. `linkRule` has no
  // entry in the shared table, so it opens only if `more` brings it.
  const open = more?.get(code) ?? targets.get(code)
  // Default values apply to undefined, not to empty text: with `tab=` left in, a target that
  // defaults to tab `0` would get an empty one.
  const given = Object.fromEntries(Object.entries(values).filter(([, value]) => value))
  return open ? open(given, source) : $appUpdateConfirm()
}
