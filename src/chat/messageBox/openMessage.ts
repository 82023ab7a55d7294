/*
 * Gives a message from the message box the shape of a push, so that the shared push routing can
 * decide where it leads. Two tables change that routing for the message box: `features` by feature
 * name and `pageCodes` by page code. A message without data skips the routing and just shows its
 * text. An error in the routing ends at `reportIfBug` and doesn't reach the caller.
 */
import { EnvConfig } from '@/base/env'
import { timeOf } from '@/base/dates'
import type { NotificationBoxMessage } from '@/backend/endpoints/notificationBox'
import { url } from '@/backend/http'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { forMembers, openPageCode, type Target } from '@/navigation/links/targets'
import { openByUrlScheme } from '@/navigation/links/urlScheme'
import { openWeb, type Source } from '@/navigation/links/webTargets'
import { targetOf, tell } from '@/navigation/push/features'
import { openMessageTarget } from '@/navigation/push/routing'
import { $alert } from '@/shell/dialogs/dialogs'
import { reportIfBug } from '@/shell/page/reportIfBug'
import { openPage } from '@/shell/router/views'

const source: Source = { from: 'push', trusted: true }

/** Features that a message opens differently than a push. */
const features = new Map<string, Target>(
  Object.entries<Target>({
    // Only pushes open these
    disasterAlert: tell,
    PelmarConstruction: tell,
    PlusPay: tell,

    // Without an `orderId` nothing opens. Unlike the chat room, this target isn't wrapped in
    // `forMembers`, so it works when logged out.
    serviceOrderDetail: ({ orderId }) =>
      orderId && openWeb(EnvConfig.ECommerceWebURI + url`member/order/${orderId}`, source),
    ChatRoom: forMembers(
      ({ roomId, Service }) =>
        roomId && Service && openPage('chatDetail', { roomId, type: Service }, { inPlace: true }),
    ),
    // Uses the target that `targetOf` gives, but swallows its rejection: an announcement that
    // can't be fetched opens nothing and isn't reported from here.
    ConstructionAnn: (values) =>
      Promise.resolve(targetOf('ConstructionAnn', values)(values, source)).catch(() => undefined),
    infobip({ BrowserUrl, WebViewUrl, Deeplink }) {
      if (BrowserUrl) return openExternalLink(BrowserUrl)
      if (WebViewUrl) return openWeb(WebViewUrl, source)
      return Deeplink && openByUrlScheme(Deeplink, undefined, { trusted: true })
    },
  }),
)

/** The points page opens on its coupons, unless the message names another tab. */
const pageCodes = new Map<string, Target>([
  ['myBonus', ({ tab = '0' }, source) => openPageCode('myBonus', { tab }, source)],
])

/** Without details, these messages open nothing. */
const needDetails = ['Comm', 'Res', 'oauthNotification', 'zimTaxi', 'communityPoint', 'ChatRoom', 'Guest', 'Discussion']

const offerDays = 30

/** An offer without a time limit of its own stays open for a month after the message. */
function offerLimit(PushingTime: string) {
  // If `timeOf` yields 0 or NaN, the days count from now. A message of December 1, 08:00 UTC, gets
  // December 31, 08:00 UTC.
  return new Date((timeOf(PushingTime) || Date.now()) + offerDays * 86_400_000).toISOString()
}

/** Opens what a message is about, or shows its text. */
export async function openMessage({ Id, PushingTime, Message }: NotificationBoxMessage) {
  const { Data } = Message
  // An empty body counts as missing too, so the title takes its place.
  const text = Message.Body || Message.Title || ''
  if (!Data) return $alert(text)
  const { FeatureName = '', Details } = Data
  const isSilent = !Details && needDetails.includes(FeatureName)
  const timeLimit = Details?.timeLimit || offerLimit(PushingTime)
  // Missing `Details` stay missing. Adding the time limit to them regardless would make the
  // message look as if it had details.
  const push = {
    message: text,
    additionalData: { ...Data, foreground: true, NotificationId: Id, Details: Details && { ...Details, timeLimit } },
  }
  try {
    // A silent message gets a table with its own feature alone, whose target does nothing. The
    // routing still runs, so the message is logged although neither a page nor its text appears.
    await openMessageTarget(push, {
      event: 'notification_box',
      source,
      labels: { officialStores: 'officialStoreList' },
      targets: pageCodes,
      show: $alert,
      features: isSilent ? new Map([[FeatureName, () => undefined]]) : features,
    })
  } catch (error) {
    reportIfBug(error)
  }
}
