import { joinTexts } from '@/base/data'
import { formatDate, shortDate } from '@/base/dates'
import { homeOf, type OpenAlarm } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { showAlarms } from '@/device/dialogs/notice'
import type { PushNotification } from '@/device/push/push'
import { pushAction } from './routing'

/** When nothing can open, not even an alarm. */
export const isBusy = () => useAppStore().systemMaintenance.open

export const alarmIcon = (level?: number) =>
  `/static/img/BA-alert/ba_${level === 3 || level === 4 ? `L${level}` : 'L1L2'}_icon.png`

const titleOf = ({ push, community = '' }: OpenAlarm) => push?.title ?? community

/** The words of the push, if there was one. */
const textOf = ({ push, tabletId, where, what }: OpenAlarm) =>
  push ? joinTexts([push.subtitle, push.message], '\n') : joinTexts([tabletId ? '' : where, what], ' · ')

/** Which of a community's households: pushes don't say it, but the host does. */
const householdOf = (alarm: OpenAlarm) =>
  alarm.tabletId
    ? useOpenAlarms().all.find((other) => homeOf(other) === homeOf(alarm) && other.where)?.where
    : undefined

/** Such as "14:05", or "01/04 14:05" from the next day on. */
const timeText = ({ time }: OpenAlarm) =>
  joinTexts([shortDate(time) === shortDate(Date.now()) ? '' : shortDate(time), formatDate(time, 'HH:mm')])

/** In a fire, dozens of detectors go off, and people say what to do: all that is new about a home has one notice. */
function newsByHome() {
  const homes = new Map<string, OpenAlarm[]>()
  for (const alarm of useOpenAlarms().news) homes.set(homeOf(alarm), [...(homes.get(homeOf(alarm)) ?? []), alarm])
  return homes
}

/** The worst first, and of those the latest. A detector that goes off again and again has one line. */
function noticeOf(alarms: OpenAlarm[]) {
  const [first] = alarms
  const title = first ? titleOf(first) : ''
  const lines = new Map<string, string>()
  for (const alarm of alarms) {
    const text = joinTexts([titleOf(alarm) === title ? '' : titleOf(alarm), textOf(alarm)], '\n')
    if (!lines.has(text)) lines.set(text, timeText(alarm))
  }
  const notice = { title, subtitle: first && householdOf(first), icon: alarmIcon(first?.level), first: first?.key }
  if (lines.size > 1)
    return { ...notice, message: Array.from(lines, ([text, time]) => joinTexts([time, text])).join('\n') }
  const [[message, time] = ['', '']] = lines
  return { ...notice, message, time }
}

/** The push of an alarm, which may never have come. */
const pushOf = ({ push, id, comId, tabletId, level }: OpenAlarm): PushNotification => ({
  ...push,
  additionalData: {
    ...push?.additionalData,
    FeatureName: 'BA-alert',
    foreground: true,
    Id: id,
    Details: { ComId: comId, TabletId: tabletId, TagLevel: level || 4 },
  },
})

/**
 * A tap opens the page of the alarm, which ends the notice once it has loaded, or the list of several. What people have added
 * stays: no page says it.
 */
function answer(home: string, isTapped: boolean) {
  const alarms = newsByHome().get(home) ?? []
  const [first] = alarms
  if (!first || (isTapped && isBusy())) return
  const isOne = new Set(alarms.map(({ id, key }) => String(id ?? key))).size === 1
  if (!isTapped || !isOne) useOpenAlarms().answerNotice(home, isTapped)
  if (isTapped) void pushAction(pushOf(isOne ? first : { ...first, id: undefined }), 'tipClick')
}

export const showNewAlarms = () =>
  showAlarms(new Map([...newsByHome()].map(([home, alarms]) => [home, noticeOf(alarms)])), answer)

export function receiveAlarm(alarm: OpenAlarm, isTapped: boolean) {
  const opens = isTapped && !isBusy()
  // Android may hand over a tapped notification without its words.
  const isBlank = !titleOf(alarm) && !textOf(alarm)
  void useOpenAlarms().expectAlarm(isBlank ? undefined : alarm, opens)
  if (opens) void pushAction(pushOf(alarm), 'enter')
}
