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

/**
 * In a fire, dozens of detectors go off: a home's alarms that are equally bad share a notice, the latest first. Their page
 * lists them. What it doesn't say has a notice of its own.
 */
function newsByNotice() {
  const groups = new Map<string, OpenAlarm[]>()
  for (const alarm of useOpenAlarms().news) {
    const { comId, tabletId, level, push, isMessage } = alarm
    const mayBePushed = tabletId && !push // until the host says which of a household's alarms a push is about
    const kind = isMessage ? textOf(alarm) : mayBePushed && 'listed'
    const group = joinTexts([comId, tabletId, level, titleOf(alarm), kind || ''])
    groups.set(group, [...(groups.get(group) ?? []), alarm])
  }
  return [...groups].map(([group, alarms]) => {
    const texts = [...new Set(alarms.map(textOf))] // a detector may go off again and again
    return { key: joinTexts([group, ...texts]), alarms, texts }
  })
}

type News = ReturnType<typeof newsByNotice>[number]

const longestList = 4

const noticeOf = ({ alarms: [latest], texts }: News) => ({
  title: latest ? titleOf(latest) : '',
  subtitle: texts.length > 1 ? t('OpenAlarms.Count', { count: texts.length }) : undefined,
  message: joinTexts([...texts.slice(0, longestList), texts[longestList] && '…'], '\n'),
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

const closeNotice = (alarms: OpenAlarm[]) => useOpenAlarms().closeNotice((alarm) => alarms.includes(alarm))

/** The notice stays until the page of the alarm, or the list of several, has loaded. A message has been read. */
function openAlarms(alarms: OpenAlarm[], trigger: 'enter' | 'tipClick') {
  const [latest] = alarms
  if (!latest || isBusy()) return
  const hasPage = new Set(alarms.map(textOf)).size === 1
  if (latest.isMessage) closeNotice(alarms)
  void pushAction(pushOf(hasPage ? latest : { ...latest, id: undefined }), trigger)
}

function answer(answered: string, isTapped: boolean) {
  const { alarms = [] } = newsByNotice().find(({ key }) => key === answered) ?? {}
  if (isTapped) openAlarms(alarms, 'tipClick')
  else closeNotice(alarms)
}

export const showNewAlarms = () => showAlarms(new Map(newsByNotice().map((news) => [news.key, noticeOf(news)])), answer)

export function receiveAlarm(alarm: OpenAlarm, isTapped: boolean) {
  const store = useOpenAlarms()
  void store.expectAlarm(alarm)
  if (isTapped)
    openAlarms(
      store.news.filter(({ push }) => push === alarm.push),
      'enter',
    )
}
