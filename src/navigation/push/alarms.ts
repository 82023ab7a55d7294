import { joinTexts } from '@/base/data'
import { formatDate } from '@/base/dates'
import type { OpenAlarm } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { showAlarms } from '@/device/dialogs/notice'
import type { PushNotification } from '@/device/push/push'
import { pushAction } from './routing'

/** When nothing can open, not even an alarm. */
export const isBusy = () => useAppStore().systemMaintenance.open

export const alarmIcon = (level?: number) =>
  `/static/img/BA-alert/ba_${level === 3 || level === 4 ? `L${level}` : 'L1L2'}_icon.png`

/** What a notice says: the words of the push, if there was one. */
const noticeOf = ({ push, community = '', where, what, level, time }: OpenAlarm) => ({
  title: push?.title ?? community,
  subtitle: push?.subtitle,
  message: push?.message ?? joinTexts([where, what], ' · '),
  icon: alarmIcon(level),
  time: formatDate(time, 'HH:mm'),
})

/** The same for alarms whose notices would read the same, as those of a detector that goes off again and again. */
function textOf(alarm: OpenAlarm) {
  const { title, subtitle, message } = noticeOf(alarm)
  return joinTexts([alarm.comId, alarm.tabletId, title, subtitle, message])
}

/** The push of an alarm, which may never have come. */
const pushOf = ({ push, id, comId, tabletId, level }: OpenAlarm): PushNotification => ({
  ...push,
  additionalData: {
    ...push?.additionalData,
    FeatureName: 'BA-alert',
    foreground: true,
    Id: id,
    Details: { ComId: comId, TabletId: tabletId, TagLevel: level },
  },
})

/** The notice stays until the alarm's page has loaded. Without an id, the alarm has none. */
function openAlarm(alarm: OpenAlarm, trigger: 'enter' | 'tipClick') {
  if (isBusy()) return
  if (!alarm.id && !alarm.tabletId) useOpenAlarms().acknowledge(({ key }) => key === alarm.key)
  void pushAction(pushOf(alarm), trigger)
}

function answer(text: string, isTapped: boolean) {
  const { news, acknowledge } = useOpenAlarms()
  const isMeant = (alarm: OpenAlarm) => textOf(alarm) === text
  const latest = isTapped && news.find(isMeant)
  if (latest) openAlarm(latest, 'tipClick')
  else acknowledge(isMeant)
}

export const showNewAlarms = () =>
  showAlarms(new Map(useOpenAlarms().news.map((alarm) => [textOf(alarm), noticeOf(alarm)])), answer)

export function receiveAlarm(alarm: OpenAlarm, isTapped: boolean) {
  void useOpenAlarms().expectAlarm(alarm)
  if (isTapped) openAlarm(alarm, 'enter')
}
