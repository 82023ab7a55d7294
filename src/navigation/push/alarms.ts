import { joinTexts } from '@/base/data'
import { formatDate } from '@/base/dates'
import type { OpenAlarm } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { showAlarms } from '@/device/dialogs/notice'
import type { PushNotification } from '@/device/push/push'
import { t } from '../texts'
import { pushAction } from './routing'

/** When nothing can open, not even an alarm. */
export const isBusy = () => useAppStore().systemMaintenance.open

export const alarmIcon = (level?: number) =>
  `/static/img/BA-alert/ba_${level === 3 || level === 4 ? `L${level}` : 'L1L2'}_icon.png`

const titleOf = ({ push, community = '' }: OpenAlarm) => push?.title ?? community

/** The words of the push, if there was one. */
const textOf = ({ push, where, what }: OpenAlarm) =>
  push ? joinTexts([push.subtitle, push.message], '\n') : joinTexts([where, what], ' · ')

/** In a fire, dozens of detectors go off: a home's alarms that are equally bad share a notice, the latest first. */
function newsByNotice() {
  const groups = new Map<string, OpenAlarm[]>()
  for (const alarm of useOpenAlarms().news) {
    const group = joinTexts([alarm.comId, alarm.tabletId, alarm.level, titleOf(alarm)])
    groups.set(group, [...(groups.get(group) ?? []), alarm])
  }
  return [...groups].map(([group, alarms]) => {
    const texts = [...new Set(alarms.map(textOf))] // a detector may go off again and again
    return { key: joinTexts([group, ...texts]), alarms, texts }
  })
}

type News = ReturnType<typeof newsByNotice>[number]

const noticeOf = ({ alarms: [latest], texts }: News) => ({
  title: latest ? titleOf(latest) : '',
  subtitle: texts.length > 1 ? t('OpenAlarms.Count', { count: texts.length }) : undefined,
  message: texts.join('\n'),
  icon: alarmIcon(latest?.level),
  time: formatDate(latest?.time, 'HH:mm'),
})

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

/** The notice stays until the alarm's page, or the list of those without an id, has loaded. */
function openAlarm(alarm: OpenAlarm, trigger: 'enter' | 'tipClick') {
  if (!isBusy()) void pushAction(pushOf(alarm), trigger)
}

function answer(answered: string, isTapped: boolean) {
  const news = newsByNotice().find(({ key }) => key === answered)
  const [latest] = news?.alarms ?? []
  if (!news || !latest) return
  if (!isTapped) useOpenAlarms().acknowledge(({ key }) => news.alarms.some((alarm) => alarm.key === key))
  else openAlarm(news.texts.length > 1 ? { ...latest, id: undefined } : latest, 'tipClick')
}

export const showNewAlarms = () => showAlarms(new Map(newsByNotice().map((news) => [news.key, noticeOf(news)])), answer)

export function receiveAlarm(alarm: OpenAlarm, isTapped: boolean) {
  void useOpenAlarms().expectAlarm(alarm)
  if (isTapped) openAlarm(alarm, 'enter')
}
