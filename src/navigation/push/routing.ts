import { $firebaseLogEvent } from '@/base/analytics'
import { $sleep } from '@/base/data'
import { notificationBoxReadNotification } from '@/backend/endpoints/notificationBox'
import type { Id } from '@/backend/http'
import { refreshNotificationUnreadCount } from '@/backend/live/messageUnread'
import { usePlusPayStore } from '@/backend/store/plusPay'
import type { PushNotification } from '@/device/push/push'
import { $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { openInFront, openInMainView } from '@/shell/router/screens'
import { transitionEnded } from '@/shell/router/views'
import { recordOf, textOf } from '../browser/pageMessages'
import { pageRequests } from '../browser/pageRequests'
import { pushContext, pushDefaultSwitch, type TapContext } from '../links/pageCodes'
import type { Target } from '../links/targets'
import { targetOf, tell, valuesOf } from './features'

/** Marks the notification as read. Fire and forget. */
const markRead = (NotificationId: Id) =>
  notificationBoxReadNotification({ NotificationId }).then(refreshNotificationUnreadCount, () => undefined)

const reportNames = new Map([
  ['Msg', 'mymsg'],
  ['CommunityPushNotification', 'mymsg'],
  ['Ann', 'announcement'],
  ['Col', 'collection'],
  ['Bill', 'payment'],
])

interface MessageContext extends TapContext {
  /** Shows the text of a message that opens nothing. */
  show: (text: string) => unknown
  features?: Map<string, Target>
}

const pageCodeOf = ({ additionalData }: PushNotification) => textOf(recordOf(additionalData.Details).FeatureName)

/** Opens what a push, or a message of the message box, is about. */
export function openMessageTarget(push: PushNotification, context: MessageContext) {
  const { message = '', additionalData } = push
  const name = textOf(additionalData.FeatureName)
  if (name === 'Default') return pageCodeOf(push) ? pushDefaultSwitch(push, context) : context.show(message)
  void $firebaseLogEvent(context.event, reportNames.get(name) ?? name)
  const values = { ...valuesOf(name, additionalData), message }
  return (context.features?.get(name) ?? targetOf(name, values))(values, context.source)
}

function isOnlyText(push: PushNotification) {
  const name = textOf(push.additionalData.FeatureName)
  if (name === 'Default') return ['', 'profilePoint'].includes(pageCodeOf(push))
  return targetOf(name, valuesOf(name, push.additionalData)) === tell
}

const timeToWake = 300

/**
 * Opens a tapped push's target. `enter`: the system notification was tapped, which may have launched the app. An alarm
 * opens above an order or a sign-in, and other pages instead of them. A text shows above whatever is open.
 */
export function pushAction(push: PushNotification, trigger: 'enter' | 'tipClick'): Promise<unknown> {
  const { NotificationId, FeatureName } = push.additionalData
  const isAlarm = FeatureName === 'BA-alert'
  async function wake() {
    if (trigger === 'enter') await $sleep(timeToWake)
  }
  async function open() {
    if (textOf(NotificationId)) void markRead(NotificationId as Id) // as it came: the host tells 12 from "12"
    if (isAlarm && usePlusPayStore().PlusPayOpen) pageRequests.plusPay?.closeForAlarm()
    try {
      const source = { ...pushContext.source, trusted: !push.isForgeable }
      await openMessageTarget(push, { ...pushContext, source, show: $showToast })
    } catch {
      void $errorAlert(() => pushAction(push, trigger))
    }
  }
  if (isAlarm) return wake().then(() => openInFront(open))
  if (isOnlyText(push)) return wake().then(open)
  return openInMainView(
    () =>
      wake()
        .then(() => transitionEnded('main'))
        .then(open),
    { isInterruption: true },
  )
}
