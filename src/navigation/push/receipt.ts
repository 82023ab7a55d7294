import { $localStorageCheck, parseRecord } from '@/base/storage'
import { fetchChatUnread } from '@/backend/live/chatUnread'
import { bonusBonusValidityPeriod } from '@/backend/endpoints/bonus'
import { refreshNotificationUnreadCount } from '@/backend/live/messageUnread'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { showNotice } from '@/device/dialogs/notice'
import type { PushNotification } from '@/device/push/push'
import { textOf, textsOf } from '../browser/pageMessages'
import { tellCheckOut } from './features'
import { announcePush } from './pushedChanges'
import { pushAction } from './routing'
import { featureOldPush, receiveToken } from './textPushes'

/** Some senders encode the details as a JSON string. */
function readDetails(push: PushNotification): PushNotification {
  const { Details } = push.additionalData
  if (typeof Details !== 'string') return push
  return { ...push, additionalData: { ...push.additionalData, Details: parseRecord(Details) ?? undefined } }
}

/** States in which a push must not navigate. */
const isBusy = () => useAppStore().systemMaintenance.open || useMemberUpgradeStore().isUpgrading

/** Entry point for every push: shown as a banner in the foreground, opened if its notification was tapped. */
export function pushInfo(received: PushNotification) {
  const push = readDetails(received)
  const { message = '', additionalData } = push
  const isText = !textOf(additionalData.FeatureName)
  if (isText && receiveToken(message)) return
  if (isAlarm(push)) return receiveAlarm(push)
  if (isBusy()) return
  if (!isText && !additionalData.foreground) return void pushAction(push, 'enter') // waits for a sign-in that is due
  if (!$localStorageCheck('Membership')) return
  if (isText) void featureOldPush(message)
  else showPush(push)
}

const isAlarm = ({ additionalData }: PushNotification) => additionalData.FeatureName === 'BA-alert'

/** Shows an alarm whatever the app is doing. */
function receiveAlarm(push: PushNotification) {
  void useOpenAlarms().expectAlarm(push)
  if (push.additionalData.foreground) showPush(push)
  else openAlarm(push, 'enter')
}

/** Where it can't open now, a tapped alarm stays on the screen. */
function openAlarm(push: PushNotification, trigger: 'enter' | 'tipClick') {
  if (isBusy() || !$localStorageCheck('Membership')) showNotification(push, true)
  else void pushAction(push, trigger)
}

const timeToBook = 1000

function showPush(push: PushNotification) {
  const store = useAppStore()
  const name = textOf(push.additionalData.FeatureName)
  announcePush(push)
  showNotification(push)
  setTimeout(() => {
    void refreshNotificationUnreadCount()
    void fetchChatUnread()
  }, timeToBook)
  if (name === 'serviceOrderDetail' && push.title === '訂單完成通知') store.setHasOrderIsQuotedAndUnread(true)
}

/** By the level of the alert. */
const alertIcon = (level: string) => {
  const levels = level === '3' || level === '4' ? `L${level}` : 'L1L2'
  return `/static/img/BA-alert/ba_${levels}_icon.png`
}

function showNotification(push: PushNotification, stays?: boolean) {
  const { title = '', message = '', subtitle, additionalData } = push
  const { browserInFront } = useAppStore()
  const open = () => (isAlarm(push) ? openAlarm(push, 'tipClick') : void pushAction(push, 'tipClick'))
  if (browserInFront) return browserInFront.showNotification({ title, message, isAlarm: isAlarm(push) }, open)
  const { FeatureName, Redirect } = additionalData
  const details = textsOf(additionalData.Details)
  const look = isAlarm(push) ? { subtitle, icon: alertIcon(details.TagLevel ?? ''), isAlarm: true, stays } : {}
  void showNotice({ title, message, ...look }).then((isTapped) => {
    if (isTapped) open()
  })
  const name = FeatureName === 'Default' ? details.FeatureName : FeatureName
  if (name === 'PelmarConstruction' && Redirect === 'CheckOut') tellCheckOut()
  if (name === 'myBonus') bonusBonusValidityPeriod().catch(() => undefined)
}
