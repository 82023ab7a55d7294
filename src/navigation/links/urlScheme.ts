/*
 * Follows deep links into the app and logs them. `openByUrlScheme` sorts out wallet links first,
 * then splits the address into page code and values; inside the main view it reports the link and
 * opens its target. Targets and labels defined here take precedence over the shared ones in
 * `targets.ts` and `usageLabels.ts`, so a code can act differently when it comes from a scheme
 * link.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { $getURLParameter, decodeAgain } from '@/base/queryParameters'
import { useAppStore } from '@/backend/store/appStore'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { $appUpdateConfirm, $confirm } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { openInMainView, signInFor } from '@/shell/router/screens'
import { openPage, routerOf } from '@/shell/router/views'
import type { Trust } from '@/shell/webPages'
import { pageRequests } from '../browser/pageRequests'
import { allowsIntercom, goIntercom } from '../flows/intercom'
import { askToSignInForTool } from '../flows/toolSignIn'
import { t } from '../texts'
import { openTarget } from './pageCodes'
import { forMembers, isPageCode, type Target, type Values } from './targets'
import { ifOnline, silent, usageLabel, withValue, type Labels } from './usageLabels'

/** Any web page can open this question, so it also says what the intercom app gets. */
async function confirmIntercomSync() {
  const question = {
    confirmTitle: t('IntercomSync.AlertTitle'),
    confirmText: `${t('IntercomSync.AlertBody')}\n${t('Links.OpenIntercom')}`,
    confirmButton: t('IntercomSync.AlertConfirmButton'),
  }
  // Nothing is handed over before the user has agreed.
  if (await $confirm(question)) await goIntercom()
}

const orderFood: Target = ({ comId, tableNo }) => {
  if (!comId) return
  // Runs after a sign-in too, so the current page is looked up inside, at the moment of opening.
  // If the main view already shows an ordering page, it is reloaded for the new shop or table.
  const open = () => {
    const isOrdering = routerOf('main').currentRoute.name.startsWith('orderFood')
    return openPage('orderFood', { comId, tableNo }, { reloadCurrent: isOrdering })
  }
  return useAppStore().loginStatus ? open() : signInFor(askToSignInForTool, open)
}

const ownTargets = new Map<string, Target>(
  Object.entries<Target>({
    billKGI: ({ id }) => id && openPage('billKGIDetail', { billId: id }),
    consultOrderList: forMembers(({ tab }) => openPage('consultOrderList', { tab })),
    consultOrderDetail: forMembers(({ orderId }) => orderId && openPage('consultOrderDetail', { orderId })),
    // The source decides whether the page may open, so the check is awaited first.
    intercomOpen: async (_, source) => (await allowsIntercom(source)) && openPage('intercomOpen'),
    intercomSync: confirmIntercomSync,
    // If no handler is registered, the update prompt takes its place.
    acceptInvite: ({ serialNum }) => serialNum && (pageRequests.checkSerialNum ?? $appUpdateConfirm)(serialNum),
    // Without a connector the station page opens normally instead of in place.
    EVCharging: ({ connectorSn }) =>
      openPage('chargingStation', {}, { query: { connectorSn }, inPlace: Boolean(connectorSn) }),
    orderFood,
    // Page codes that scheme links may not use
    profilePoint: () => $appUpdateConfirm(),
    // Without this entry the lookup would fall through to the shared target and open the messages.
    CommunityPushNotification: () => $appUpdateConfirm(),
  }),
)

const walletLabels = new Map([
  ['1', 'widget_全盈+PAY_付款條碼'],
  ['8', 'widget_全盈+PAY_掃一掃'],
])

/**
 * These win over the shared labels for the same code: `PlusPay`, for one, is a fixed text there
 * and depends on the entrance here.
 */
const labels: Labels = {
  index: 'index_externalLink_index',
  adDetail: withValue('Addetail_externalLink_Addetail_', 'id'),
  LS_A: 'service_externalLink_service',
  LS_A_Clist: 'service_externalLink_全部分類頁',
  LS_A_Intro: withValue('service_externalLink_商品頁_', 's_id'),
  LS_A_Mode: withValue('service_externalLink_廠商選擇頁_', 's_mode'),
  LS_A_Option: ifOnline(withValue('service_externalLink_服務選擇頁_', 's_id')),
  serviceOrderDetail: silent,
  Msg: 'mymsg',
  Res: 'reservation',
  Com_Store: 'stores',
  More: 'more',
  // Signed out, the link leads to the sign-in and isn't logged. A missing or unknown entrance gets
  // the general label.
  PlusPay: ({ entrance = '' }) => (useAppStore().loginStatus ? (walletLabels.get(entrance) ?? '全盈+PAY') : ''),
  billKGI: ({ id }) => (id ? 'payment' : ''),
  intercomSync: silent,
  acceptInvite: silent,
  EVCharging: silent,
  orderFood: silent,
  profilePoint: silent,
  CommunityPushNotification: silent,
}

/** The analytics labels for links opened by a home screen shortcut. */
const shortcutLabels = new Map([
  ['easylife', '使用生活便利通'],
  ['zoduzavo', '使用生活便利通'],
  ['mCard', '使用會員卡'],
  ['login', '使用條碼'],
  ['bill', '繳交管理費'],
])

function report(code: string, values: Values, isShortcut: boolean) {
  // Unknown codes stop here, because `usageLabel` would otherwise log whatever text the link has
  // as its code.
  if (!ownTargets.has(code) && !isPageCode(code)) return
  // The bill shortcut opens the list, so a link that names one bill is logged as an ordinary link,
  // with the label `payment`.
  const shortcut = isShortcut && !(code === 'bill' && values.id) && shortcutLabels.get(code)
  const label = usageLabel(code, values, labels)
  if (shortcut) void $firebaseLogEvent('Quick_Action', shortcut)
  else if (label) void $firebaseLogEvent(4, label)
}

/**
 * Without the wallet the whole optional chain is undefined and the update prompt follows. With it,
 * the chain gives a promise, so a failure ends quietly and brings no prompt.
 */
const openWalletLink = (address: string) =>
  pageRequests.plusPay?.urlSchemeHandle(address).catch(() => undefined) ?? $appUpdateConfirm()

/** Values are separated by semicolons: `id=999;memberCode=A1`. */
const valuesOf = (query: string): Values =>
  Object.fromEntries(
    query
      .split(';')
      .map((pair) => /^([^=]+)=(.*)$/.exec(pair))
      .flatMap((pair) => (pair ? [[pair[1], decodeAgain(pair[2] ?? '')]] : [])),
  )

/** Follows a deep link such as `redezedavared://bill?id=123`, or a link that returns from the e-wallet. */
export async function openByUrlScheme(address: string, entryPoint?: string, { trusted }: Trust = {}) {
  const store = useAppStore()
  // Links that arrive in these states are dropped, not kept for later.
  if (store.systemMaintenance.open || useMemberUpgradeStore().isUpgrading) return
  if (/pluspay-(dovrin|fm)/.test(address)) return store.loginStatus ? openWalletLink(address) : membershipConfirm()
  const [link, code = '', query = ''] = /^redezedava[rR]ed:\/\/([^?]*)\??(.*)/s.exec(address) ?? []
  if (!link) return

  return openInMainView(() => {
    // Pairs split at their first equals sign: `a=b=c` gives `b=c` for `a`. Pieces without a name
    // or an equals sign are skipped.
    const values = valuesOf(query)
    // Logged before opening, so labels that depend on the sign-in see the state in which the link
    // arrived.
    report(code, values, $getURLParameter('fromShortcut', address) === 'true')
    return openTarget(code, values, { from: 'link', entryPoint, trusted }, ownTargets)
  })
}
