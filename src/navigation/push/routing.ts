import { $firebaseLogEvent } from '@/base/analytics'
import { $sleep } from '@/base/data'
import { notificationBoxReadNotification, refreshNotificationUnreadCount } from '@/backend/endpoints/notificationBox'
import { usePlusPayStore } from '@/backend/store/plusPay'
import type { PushNotification } from '@/device/push/push'
import { $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { closeScreens } from '@/shell/router/screens'
import { recordOf, textOf, textsOf } from '../browser/pageMessages'
import { pageRequests } from '../browser/pageRequests'
import { pushDefaultSwitch } from '../links/pageCodes'
import type { Values } from '../links/targets'
import { pushSource } from '../links/webTargets'
import { openFeature } from './features'

/** Marks the notification as read. Fire and forget. */
const markRead = (NotificationId: string) =>
  notificationBoxReadNotification({ NotificationId }).then(refreshNotificationUnreadCount, () => undefined)

const reportNames = new Map([
  ['Msg', 'mymsg'],
  ['CommunityPushNotification', 'mymsg'],
  ['Ann', 'announcement'],
  ['Col', 'collection'],
  ['Bill', 'payment'],
])

/** A push's values come from its `Details`, except for the few named here. */
function valuesOf(name: string, additionalData: PushNotification['additionalData']): Values {
  const { Id, StatuteId, Redirect, PageTitle, UId, Type, orderId } = textsOf(additionalData)
  const details = textsOf(additionalData.Details)
  if (name === 'UnitOwnerAssembly')
    return { ...textsOf(recordOf(additionalData.Details).Data), Path: details.Path, Type }
  return { ...details, Id, StatuteId, Redirect, PageTitle, UId, orderId: details.orderId || orderId }
}

function open(push: PushNotification) {
  const { message = '', additionalData } = push
  const details = recordOf(additionalData.Details)
  const name = textOf(additionalData.FeatureName)
  if (name === 'Default') return textOf(details.FeatureName) ? pushDefaultSwitch(push) : $showToast(message)
  void $firebaseLogEvent(3, reportNames.get(name) ?? name)
  return openFeature(name, { ...valuesOf(name, additionalData), message }, pushSource)
}

const timeToWake = 300

/** Opens a tapped push's target. `enter`: the system notification was tapped, which may have launched the app. */
export async function pushAction(push: PushNotification, trigger: 'enter' | 'tipClick') {
  const id = textOf(push.additionalData.NotificationId)
  if (id) void markRead(id)
  if (usePlusPayStore().PlusPayOpen) pageRequests.plusPay?.forceDismissUI()
  await closeScreens()
  if (trigger === 'enter') await $sleep(timeToWake)
  try {
    await open(push)
  } catch {
    void $errorAlert()
  }
}
