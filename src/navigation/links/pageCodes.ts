import { $firebaseLogEvent } from '@/base/analytics'
import { decodeAgain } from '@/base/queryParameters'
import { useAppStore } from '@/backend/store/appStore'
import type { PushNotification } from '@/device/push/push'
import { $alert, $appUpdateConfirm } from '@/shell/dialogs/dialogs'
import type { Entry, Trust } from '@/shell/webPages'
import { Browser } from '../browser/browser'
import { openExternalLink } from '../browser/outsideLinks'
import { recordOf, textOf, textsOf } from '../browser/pageMessages'
import { linkRule } from './linkRules'
import { rememberOffer } from '../flows/pushedOffers'
import { isPageCode, openPageCode, type Target, type Values } from './targets'
import { decodedLink, ifOnline, silent, usageLabel, withValue, type Labels } from './usageLabels'
import { pushSource, type Source } from './webTargets'

/** Stores the referral, which is passed to the storefront from now on. */
function keepReferral({ referrer, channel, discount }: Values) {
  const store = useAppStore()
  if (referrer) store.serviceReferral.referrer = decodeAgain(referrer)
  if (channel) store.serviceReferral.channel = decodeAgain(channel)
  if (discount) store.serviceReferral.discount = decodeAgain(discount)
}

/**
 * Opens a page code's target in the main view, without analytics. An unknown code offers the app update. `more` adds
 * codes that only one kind of link has.
 */
export async function openTarget(code: string, values: Values, source: Source, more?: Map<string, Target>) {
  const { from, ...options } = source
  if (from !== 'content' && code.startsWith('LS_A')) keepReferral(values)
  if (code !== 'linkRule') return openPageCode(code, values, source, more)
  const { linkType, link } = values
  // Only our own links may name a web page, or one could pass for the app's sign-in.
  const title = source.trusted ? values.title : undefined
  return linkType && linkRule(linkType, { params: decodedLink(link), title, ...options })
}

/** Follows a content link without its "app://" prefix: `featureSwitch('Ann?ann_id=12')`. */
export function featureSwitch(link: string, entry: Entry & Trust = {}) {
  const [code = ''] = link.split('?')
  const values = Object.fromEntries(new URLSearchParams(link.slice(code.length)))
  return openTarget(code, values, { from: 'content', ...entry })
}

/** Opens a tap target of server content: `app://` and a page code, or a web page inside or outside the app. */
export function openPath(path: string, entry: Entry & Trust) {
  const [kind, rest = ''] = path.split(/:\/\/(.*)/s)
  if (kind === 'app') return featureSwitch(rest, entry)
  if (kind === 'inner') return Browser(`https://${rest}`, entry)
  if (kind === 'external' || kind === 'https') return openExternalLink(`https://${rest}`)
  return $appUpdateConfirm()
}

/** How a message's tap is logged and followed: that of a push, or of the same message in the message box. */
export interface TapContext {
  /** The analytics event. */
  event: string | number
  source: Source
  /** Analytics labels that differ from those of pushes. */
  labels?: Labels
  /** Page codes that open something else than in a push. */
  targets?: Map<string, Target>
}

export const pushContext: TapContext = { event: 3, source: pushSource }

const pushLabels: Labels = {
  LS_A: silent,
  payment: silent,
  Ticket_GET: silent,
  Msg: 'myMsg',
  CommunityPushNotification: 'myMsg',
  More: 'appInfo',
  adDetail: withValue('adDetail_', 'id'),
  LS_A_Clist: ({ region = '', type = '', mainTab = '' }) => `LS_A_Clist_${region}_${type}_${mainTab}`,
  LS_A_Intro: withValue('LS_A_Intro_', 's_id'),
  LS_A_Mode: ifOnline(withValue('LS_A_Mode', 's_mode')),
  LS_A_Option: ifOnline(withValue('LS_A_Option', 's_id')),
  Comm: ({ link }) => (link ? `Comm_${link}` : 'Comm'),
}

/** Follows a push of the feature "Default", whose details name a page code and its values. */
export async function pushDefaultSwitch(
  { message = '', additionalData }: PushNotification,
  { event, source, labels, targets }: TapContext = pushContext,
) {
  const { FeatureName: code = '', ...values } = textsOf(additionalData.Details)
  // Here the number 0 names no tab, while the text "0" names the coupons.
  if (code === 'myBonus' && recordOf(additionalData.Details).tab === 0) delete values.tab
  const label = isPageCode(code) ? usageLabel(code, values, { ...pushLabels, ...labels }) : ''
  const key = textOf(additionalData.GoogleAnalyticsKey)
  if (label) void $firebaseLogEvent(event, key ? `${label}_${key}` : label)
  if (code === 'Ticket_GET') void $firebaseLogEvent(4, code)

  if (code === 'LS_A_Intro' && values.s_id)
    rememberOffer(textOf(additionalData.NotificationId), values.s_id, values.timeLimit)
  if (code === 'profilePoint') return $alert(message)
  await openTarget(code, values, source, targets)
}
