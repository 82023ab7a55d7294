import { joinTexts } from '@/base/data'
import { timeOf } from '@/base/dates'
import { $timeSince } from '@/base/formats'
import type { OpenAlarm } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { showAlarms } from '@/device/dialogs/notice'
import type { PushNotification } from '@/device/push/push'
import { putOffInvitation } from '@/shell/memberUpgrade/memberUpgrade'
import { frontView } from '@/shell/router/frontView'
import { frontRouter, transitionEnded } from '@/shell/router/views'
import { pushAction } from './routing'

/** States in which a push must not navigate. */
export const isBusy = () => useAppStore().systemMaintenance.open || useMemberUpgradeStore().isUpgrading

const isCovered = () =>
  useAppStore().shownBrowsers.length > 0 ||
  document.querySelector('dialog[open], :is(.popup, .sheet-modal).modal-in') !== null

/** Whether the user sees the alarm's own page, or a list with the alarm. */
function isOnItsPage({ comId, tabletId, id, level }: OpenAlarm) {
  if (isCovered()) return false
  const { name, params, query } = frontRouter().currentRoute
  if (name === 'cloudMachineAlarmList') return query.tabletId === String(tabletId)
  if (name === 'BAalertDetail') return !tabletId && params.id === String(id)
  if (name !== 'BAalertList') return false // also while the login screen opens, whose route has no query yet
  return !comId || (!tabletId && params.comId === comId && query.tagLevel === String(level))
}

/** The home page has the first alarms at its top. */
const isOnScreen = (alarm: OpenAlarm) =>
  isOnItsPage(alarm) ||
  (frontRouter().currentRoute.name === 'index' && !isCovered() && useOpenAlarms().list.includes(alarm))

export const alarmIcon = (level?: number) =>
  `/static/img/BA-alert/ba_${level === 3 || level === 4 ? `L${level}` : 'L1L2'}_icon.png`

/** What a notice says: the words of the push, if there was one. */
const noticeOf = ({ push, community = '', where, what, level, time }: OpenAlarm) => ({
  title: push?.title ?? community,
  subtitle: push?.subtitle,
  message: push?.message ?? joinTexts([where, what], ' · '),
  icon: alarmIcon(level),
  age: time && $timeSince(new Date(timeOf(time))),
})

/** The same for alarms whose notices would read the same. */
function keyOf(alarm: OpenAlarm) {
  const { title, subtitle, message } = noticeOf(alarm)
  return joinTexts([alarm.comId, alarm.tabletId, title, subtitle, message])
}

/** The push of an alarm, which may never have come. */
const pushOf = ({ push, key, id, comId, tabletId, level }: OpenAlarm): PushNotification => ({
  ...push,
  additionalData: {
    ...push?.additionalData,
    FeatureName: 'BA-alert',
    foreground: true,
    Id: id ?? key,
    Details: { ComId: comId, TabletId: tabletId, TagLevel: level },
  },
})

/** Of alarms that read the same, only one has a notice. */
const markNotice = (alarm: OpenAlarm, isSeen: boolean) =>
  useOpenAlarms().markSeen((other) => other.key === alarm.key || keyOf(other) === keyOf(alarm), isSeen)

/** Opens a tapped alarm. Where its page can't open, or something covers it, the notice comes back. */
async function openAlarm(alarm: OpenAlarm, trigger: 'enter' | 'tipClick') {
  putOffInvitation()
  if (isBusy()) return
  markNotice(alarm, true)
  await pushAction(pushOf(alarm), trigger)
  await transitionEnded(frontView())
  if (!isOnItsPage(alarm)) markNotice(alarm, false)
}

function answer(key: string, isTapped: boolean) {
  const alarm = useOpenAlarms().unseen.find((other) => keyOf(other) === key)
  if (!alarm) return
  if (isTapped) void openAlarm(alarm, 'tipClick')
  else markNotice(alarm, true)
}

/** In seconds. */
const timeToSee = 5
/** For how many seconds a page has shown each alarm. */
const shownFor = new Map<string, number>()

function countSeconds() {
  if (document.hidden) return
  const { unseen, markSeen } = useOpenAlarms()
  for (const { key } of unseen.filter(isOnScreen)) shownFor.set(key, (shownFor.get(key) ?? 0) + 1)
  markSeen(({ key }) => (shownFor.get(key) ?? 0) >= timeToSee)
}

/** For when something covers the pages that have shown the alarms: only a notice leads to them then. */
export function forgetShown() {
  useOpenAlarms().markSeen(({ key }) => (shownFor.get(key) ?? 0) >= timeToSee, false)
  shownFor.clear()
}

let timer: ReturnType<typeof setTimeout>

/** Shows a notice for each new alarm that nobody has seen. Without a push, a page that shows the alarm is enough. */
export function showNewAlarms() {
  const { unseen } = useOpenAlarms()
  const alarms = unseen.filter((alarm) => alarm.push || !isOnScreen(alarm))
  showAlarms(new Map(alarms.map((alarm) => [keyOf(alarm), noticeOf(alarm)])), answer)
  clearTimeout(timer)
  if (!unseen.length) return
  timer = setTimeout(() => {
    countSeconds()
    showNewAlarms()
  }, 1000)
}

export function receiveAlarm(alarm: OpenAlarm, isTapped: boolean) {
  void useOpenAlarms().expectAlarm(alarm)
  if (isTapped) void openAlarm(alarm, 'enter')
}
