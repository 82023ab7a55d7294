/*
 * Decides what a push notification opens, going by the name of its feature. `valuesOf` first
 * flattens the push's nested data into plain text values, then `targetOf` looks the name up and
 * checks that the values the feature requires are there. The target it returns is run with the
 * same values and a source, which the web pages need. Some features share their behaviour with the
 * page codes of links; the others have a target of their own here. An unknown name or a missing
 * required value ends in an alert with the push's text.
 */
import { EnvConfig } from '@/base/env'
import { isPageIn } from '@/base/pagePaths'
import { loadCommunityList } from '@/backend/community/communityList'
import { constructionAuthorizationRedirect } from '@/backend/endpoints/construction'
import { userGetFirstComByDeviceCode } from '@/backend/endpoints/constructionArea'
import { askHost, dataOf, rethrow, url } from '@/backend/http'
import { loadPublicConnectors } from '@/backend/live/publicConnectors'
import { useAppStore } from '@/backend/store/appStore'
import type { PushNotification } from '@/device/push/push'
import { $alert, $appUpdateConfirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { alarmPages } from '@/shell/notices/interruptions'
import { frontView } from '@/shell/router/frontView'
import { loginScreenOpen } from '@/shell/router/screens'
import { activePage, frontRouter, isAbove, openPage, routerOf } from '@/shell/router/views'
import { openDialogs } from '@/ui/placeOnTop'
import { Browser } from '../browser/browser'
import { $exportUrlParam } from '../browser/disclosure'
import { openExternalLink } from '../browser/outsideLinks'
import { recordOf, textsOf } from '../browser/pageMessages'
import { pageRequests } from '../browser/pageRequests'
import { forMembers, openPageCode, type Target, type Values } from '../links/targets'
import { openWeb, type Source } from '../links/webTargets'
import { t } from '../texts'

/**
 * `valuesOf` copies no `message` from the push's own values, so the text must be in its `Details`
 * or be added before this runs.
 */
export const tell: Target = ({ message = '' }) => $alert(message)

/**
 * The list sits on the function itself, so `targetOf` can check it before anything opens. A target
 * without one runs with whatever values came, and has to handle gaps itself.
 */
type PushTarget = Target & { needs?: string[] }

/** A push without its page's required values only shows its text. */
const needing = (needs: string[], open: Target): PushTarget => Object.assign(open, { needs })

const openAddress: Target = ({ link = '', external }, source) => {
  const address = $exportUrlParam(link, source)
  // Values are texts, so only exactly "1" leaves through the external link; "0", "true" or nothing
  // opens the address with `openWeb`.
  return external === '1' ? openExternalLink(address, { isShowConfirm: false }) : openWeb(address, source)
}

/** The user has moved out of a builder's community and lost its features. */
export function tellCheckOut() {
  $alert({
    alertTitle: t('ConstructionCheckIn.SeniorClub.CheckOutSuccessTitle'),
    alertText: t('ConstructionCheckIn.SeniorClub.CheckOutSuccessDesc'),
    confirmButton: t('General.UnderStand'),
  })
  // The message does not wait for the new list, and a failed reload must not surface as an
  // unhandled rejection.
  loadCommunityList().catch(() => undefined)
}

async function openBuilderPage({ Redirect = '', PageTitle, UId = '' }: Values, { entryPoint, trusted }: Source) {
  const { constructionMainId } = useAppStore()
  // These are checked here and not with `needing`, because a "CheckOut" push of the same feature
  // has to work without them.
  if (!constructionMainId || !Redirect || !UId) return $errorAlert()
  const address = dataOf(await whileWaiting(constructionAuthorizationRedirect(constructionMainId, UId)))
  // `Redirect` is joined with "&", so the address from the back end must already have a query.
  return Browser(address + url`&Redirect=${Redirect}`, { entryPoint, trusted, title: PageTitle })
}

async function openBuilderAnnouncement({ Id = '' }: Values) {
  // The push names only the announcement, so the back end is asked for the community. If it has
  // none or refuses, the page opens without `com_id`; if the outcome is unknown, the error goes on
  // to the caller and no page opens.
  const com_id = await askHost(whileWaiting(userGetFirstComByDeviceCode({ ann_id: Id })), {
    yes: ({ Data }) => Data ?? undefined,
    no: () => undefined,
    unknown: rethrow,
  })
  return openPage('constructionAnnouncementDetail', { id: Id, com_id })
}

/**
 * Both `valuesOf` and `openAssembly` test the path against this list, so a further assembly page
 * has to be added here to open at all.
 */
const assemblyPages = ['assemblyDetail', 'topicDetail'] as const

/** An owners' assembly or one of its topics. */
const openAssembly: Target = ({ Path = '', Assembly = '', tab, TopicId }) =>
  isPageIn(Path, assemblyPages) && openPage(Path, { id: Assembly, tab: tab === 'b' ? '1' : '0', topicId: TopicId })

/** The next alarm takes the place of the one in front. */
function openAlarm({ Id, ComId, TabletId, TagLevel }: Values) {
  const view = frontView()
  const options = { view, ...(isPageIn(activePage(), alarmPages) && { reloadCurrent: true }) }
  // The order matters: a tablet's alarms have their own list, even if an `Id` came too. A tapped
  // notice about several alarms arrives without an `Id`, so with `ComId` 7 and `TagLevel` 4 it
  // gets past the next line to the community's list at level 4.
  if (TabletId) return openPage('cloudMachineAlarmList', {}, { query: { tabletId: TabletId }, ...options })
  if (Id && ComId) return openPage('BAalertDetail', { id: Id, comId: ComId }, options)
  return openPage('BAalertList', { comId: ComId }, { query: { tagLevel: TagLevel }, ...options })
}

/** The article passes on to its comments, unless they are in front already. */
function openReply({ BrickDetailId = '', FloorTag }: Values) {
  const { name, params } = routerOf('main').currentRoute
  const query = { floorTag: FloorTag }
  // With the comments of article 12 open above `/adDetail/12`, a reply to article 12 reopens them
  // under the route's own `id` with the new floor tag. A reply to article 13 goes through its
  // article.
  if (name === 'discussion' && isAbove(`/adDetail/${BrickDetailId}`))
    return openPage(name, { id: params.id ?? '' }, { query })
  return openPage('adDetail', { BdId: BrickDetailId }, { query })
}

const openDiscussion: Target = (values, source) => {
  const { Type, QuizId = '', FloorTag = '' } = values
  if (Type === 'BrickDetail') return openReply(values)
  // Other types open nothing, not even the push's text.
  if (Type !== 'Quiz') return
  if (!useAppStore().loginStatus) return loginScreenOpen()
  return openWeb(EnvConfig.QuizWebUrl + url`quiz/detail/${QuizId}?floorTag=${FloorTag}`, source)
}

function openCharging({ Type, ComId, ScheduleId, OrderId }: Values) {
  if (Type === 'AvailableNotification' && ComId) {
    // The station page is in front already, so only its connectors are loaded anew.
    if (activePage() === 'chargingStationInfo') return whileWaiting(loadPublicConnectors(ComId))
    return openPage('chargingStation', {}, { query: { comId: ComId } })
  }
  // This comes before the order, so a failed start leads to the schedule's history even if the
  // push has an `OrderId`. That key can only come from `Details`; the `orderId` that `valuesOf`
  // picks is another one.
  if (Type === 'ScheduleStartFailed') return openPage('chargingScheduleHistory', { scheduleId: ScheduleId })
  if (OrderId) return openPage('chargingRecordInfo', { id: OrderId })
  return openPage('chargingStation', {}, { inPlace: true })
}

function openChat({ roomId = '', Service = '' }: Values) {
  // A service this app does not list has no chat to show, so the user is offered an update
  // instead.
  if (!useAppStore().chatWorkType.includes(Service)) return $appUpdateConfirm()
  const { name, params } = frontRouter().currentRoute
  const { chatConnection } = useAppStore()
  // A room in front shows new messages by itself only while its connection is up and no dialog is
  // open. Having no connection object counts as up; in any state but "Connected" the room is
  // opened again.
  const isLive = (!chatConnection || chatConnection.state === 'Connected') && !openDialogs.size
  if (isLive && name === 'chatDetail' && params.roomId === roomId) return // it shows the message already
  return openPage('chatDetail', { roomId, type: Service }, { inPlace: true })
}

const openWallet: Target = (values, source) => {
  const { PushType, ActionID = '', ActionParam = '' } = values
  if (!PushType) return openPageCode('PlusPay', values, source)
  // Without a type the wallet's page opens, and "2" hands an action to the `plusPay` handler. A
  // type such as "1" does nothing.
  if (PushType !== '2') return
  const { plusPay } = pageRequests
  return plusPay ? plusPay.notificationActionHandle({ functionId: ActionID, param: ActionParam }) : $appUpdateConfirm()
}

/** What the targets below get: the push's `Details`, and those of its own values that are named here. */
export function valuesOf(name: string, additionalData: PushNotification['additionalData']): Values {
  const { Id, StatuteId, Redirect, PageTitle, UId, Type, orderId } = textsOf(additionalData)
  const details = textsOf(additionalData.Details)
  if (name === 'UnitOwnerAssembly') {
    // A path that fails this test becomes undefined, so the `Path` requirement is not met and the
    // push only shows its text. The other values lie one level deeper than usual, in `Data` inside
    // `Details`, and a `Path` in there is overridden too.
    const opensPage = Type === 'Route' && isPageIn(details.Path ?? '', assemblyPages)
    return { ...textsOf(recordOf(additionalData.Details).Data), Path: opensPage ? details.Path : undefined }
  }
  // The push's own values win over `Details` even when undefined: an `Id` found only in `Details`
  // is lost. For `orderId` it is the other way round, and the push's own value is just the
  // fallback.
  return { ...details, Id, StatuteId, Redirect, PageTitle, UId, orderId: details.orderId || orderId }
}

/** Features that open what the page code of the same name opens. */
const pageCodes = [
  ...(['index', 'Msg', 'CommunityPushNotification', 'postal', 'Col', 'vote', 'Comm'] as const),
  ...(['LS_G_List', 'LS_G_Commodity', 'serviceOrderDetail', 'myTickets', 'redeemCoupons'] as const),
]

/** What the other features open. Values from outside the push's `Details` must be named in `valuesOf`. */
const features = {
  disasterAlert: (_, source) => openPageCode('index', {}, source),

  // The community
  Ann: ({ Id }, source) => openPageCode('Ann', { ann_id: Id }, source),
  Bill: ({ Id, ComId }, source) => openPageCode('bill', { id: Id, ComId }, source),
  payment: ({ ComId }) => openPage('paymentList', { comId: ComId }),
  Res: ({ ComId }) => openPage('facilityRecord', { comId: ComId }),
  // This feature names its community `CommunityId`, unlike its neighbours.
  Guest: ({ CommunityId }) => openPage('visitorRecord', { comId: CommunityId }),
  feedback: ({ Id, ComId }) =>
    Id ? openPage('feedbackDetail', { id: Id, comId: ComId }) : openPage('feedbackList', { comId: ComId }),
  rulesDetail: ({ StatuteId }) =>
    StatuteId ? openPage('rulesDetail', { id: StatuteId }, { inPlace: true }) : openPage('rulesList'),
  // With "null" as the community, the route guard takes the only one and keeps the id, or opens the picker.
  Gas: ({ Id, ComId }) => openPage('communityGas', { comId: ComId || (Id && 'null'), id: Id }, { inPlace: true }),
  communityPoint: needing(['TabletId'], ({ TabletId }) =>
    openPage('communityPoint', { tabId: TabletId, type: 'total' }),
  ),
  communityTableFoodForm: needing(
    ['ComId'],
    forMembers(({ ComId = '' }) => openPage('orderFoodMyOrders', { comId: ComId }, { inPlace: true })),
  ),
  'BA-alert': openAlarm,
  UnitOwnerAssembly: needing(['Path', 'Assembly'], openAssembly),
  Discussion: openDiscussion,
  EVCharging: openCharging,

  // Builders
  ConstructionAnn: needing(['Id'], openBuilderAnnouncement),
  ConstructionRepair: needing(['RepairId'], (values, source) => {
    const { RepairId = '', ConstructionId = '', ComId = '', ActionModelId = '' } = values
    // Only `RepairId` is required. The others may stay empty, as in
    // `id=5&CompanyId=&ComId=3&ActionModelId=`.
    const ids = url`id=${RepairId}&CompanyId=${ConstructionId}&ComId=${ComId}&ActionModelId=${ActionModelId}`
    return openWeb(`${EnvConfig.ConstructionMobileWebUrl}construction-report/detail?${ids}`, source)
  }),
  PelmarConstruction: (values, source) =>
    values.Redirect === 'CheckOut' ? tellCheckOut() : openBuilderPage(values, source),

  // Members
  myBonus: ({ tab = '0' }, source) => openPageCode('myBonus', { tab }, source),
  game: ({ GameId, GameType }, source) => openPageCode('game', { gameId: GameId, gameType: GameType }, source),
  ChatRoom: needing(['roomId', 'Service'], forMembers(openChat)),
  PlusPay: forMembers(openWallet),

  // Households that this device is about to lose, or has lost. The weekday is only for show.
  awakeUserRight: needing(
    ['ReleaseTabletDate', 'AppPushTime'],
    ({ ReleaseTabletDate = '', DayOfTheWeek = '', AppPushTime = '' }) =>
      openPage('awakeUserRight', {
        releaseTabletDate: ReleaseTabletDate,
        dayOfTheWeek: DayOfTheWeek || '-',
        pushTime: AppPushTime,
      }),
  ),
  disableAccess: needing(
    ['ReleaseTabletDate', 'AppPushTime'],
    ({ ReleaseTabletDate = '', DayOfTheWeek = '', AppPushTime = '' }) =>
      openPage('disableAccess', {
        disableReleaseTabletDate: ReleaseTabletDate,
        disableDayOfTheWeek: DayOfTheWeek || '-',
        disablePushTime: AppPushTime,
      }),
  ),

  oauthNotification: openAddress,
  zimTaxi: openAddress,
} satisfies Record<string, Target>

export type PushFeature = keyof typeof features | (typeof pageCodes)[number]

/**
 * A map finds only the names entered here, whereas a plain object would also answer to inherited
 * ones such as "constructor". Should a name be in both groups, the entry from `features` wins, as
 * it comes later.
 */
const targets = new Map<string, Target>([
  ...pageCodes.map((code): [string, Target] => [code, (values, source) => openPageCode(code, values, source)]),
  ...Object.entries(features),
])

/** What a push opens; `tell` if it only shows its text, as for an unknown feature. */
export function targetOf(name: string, values: Values): Target {
  const target: PushTarget = targets.get(name) ?? tell
  // An empty text counts as missing, but "0" does not. A `ChatRoom` push with a `roomId` and no
  // `Service` therefore gets `tell`.
  return target.needs?.some((need) => !values[need]) ? tell : target
}
