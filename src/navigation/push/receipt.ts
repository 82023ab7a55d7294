/*
 * Decides what becomes of a received push, in an order that the early returns depend on. Token
 * messages are taken first and urgent alarms second, so both get through while the app is busy or
 * a member is being upgraded. A tapped notification then goes to `pushAction` even without a
 * stored membership, whereas anything else is dropped without one. Of what remains, texts go to
 * `featureOldPush`, and feature pushes are announced to the open pages and shown as a notice,
 * whose tap leads to `pushAction` too.
 */
import { $localStorageCheck, parseRecord } from '@/base/storage'
import { fetchChatUnread } from '@/backend/live/chatUnread'
import { bonusBonusValidityPeriod } from '@/backend/endpoints/bonus'
import { refreshNotificationUnreadCount } from '@/backend/live/messageUnread'
import { pushedAlarm } from '@/backend/live/alarmRecords'
import { useAppStore } from '@/backend/store/appStore'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { showNotice } from '@/device/dialogs/notice'
import type { PushNotification } from '@/device/push/push'
import { textOf, textsOf } from '../browser/pageMessages'
import { alarmIcon, isBusy, receiveAlarm } from './alarms'
import { tellCheckOut } from './features'
import { announcePush } from './pushedChanges'
import { pushAction } from './routing'
import { featureOldPush, receiveToken } from './textPushes'

/** Some senders encode the details as a JSON string. */
function readDetails(push: PushNotification): PushNotification {
  const { Details } = push.additionalData
  if (typeof Details !== 'string') return push
  // If `parseRecord` yields null, `Details` becomes undefined instead of staying a raw string. The
  // received push is copied, not changed.
  return { ...push, additionalData: { ...push.additionalData, Details: parseRecord(Details) ?? undefined } }
}

const isAboutAlarm = ({ additionalData }: PushNotification) => additionalData.FeatureName === 'BA-alert'

/** Entry point for every push: shown as a banner in the foreground, opened if its notification was tapped. */
export function pushInfo(received: PushNotification) {
  const push = readDetails(received)
  const { message = '', additionalData } = push
  const isText = !textOf(additionalData.FeatureName)
  if (isText && receiveToken(message)) return
  const alarm = isAboutAlarm(push) && pushedAlarm(push)
  if (alarm) {
    // An alarm taken here never reaches `showPush`, so no notice appears beside what
    // `receiveAlarm` does.
    if (additionalData.foreground) announce(push)
    return receiveAlarm(alarm, !additionalData.foreground)
  }
  if (isBusy() || useMemberUpgradeStore().isUpgrading) return
  if (!isText && !additionalData.foreground) return void pushAction(push, 'enter') // waits for a sign-in that is due
  if (!$localStorageCheck('Membership')) return
  if (isText) void featureOldPush(message)
  else {
    announce(push)
    showPush(push)
  }
}

const timeToBook = 1000

/** Tells the open pages, and reads the counts again. */
function announce(push: PushNotification) {
  announcePush(push)
  setTimeout(() => {
    void refreshNotificationUnreadCount()
    void fetchChatUnread()
  }, timeToBook)
}

function showPush(push: PushNotification) {
  const { title = '', subtitle, message = '', additionalData } = push
  const { FeatureName, Redirect } = additionalData
  // False for any other push, and spreading false adds no keys, so an ordinary notice gets neither
  // `subtitle` nor `icon`.
  const lesserAlarm = isAboutAlarm(push) && { subtitle, icon: alarmIcon() }
  void showNotice({ title, message, ...lesserAlarm }).then((isTapped) => {
    if (isTapped) void pushAction(push, 'tipClick')
  })
  if (FeatureName === 'serviceOrderDetail' && title === '訂單完成通知') useAppStore().hasOrderIsQuotedAndUnread = true
  // A 'Default' push names its feature in the details: with { FeatureName: 'myBonus' } there, it
  // is treated like a push named 'myBonus'.
  const name = FeatureName === 'Default' ? textsOf(additionalData.Details).FeatureName : FeatureName
  if (name === 'PelmarConstruction' && Redirect === 'CheckOut') tellCheckOut()
  if (name === 'myBonus') bonusBonusValidityPeriod().catch(() => undefined)
}
