import { $sleep, listOf } from '@/base/data'
import { formatDate } from '@/base/dates'
import { privateBAAlertEvent, privateBAAlertEventBadge, type PrivateAlarmEvent } from '@/backend/endpoints/alerts'
import { communityMainServiceServiceOpenStatus } from '@/backend/endpoints/communities'
import { dataOf, type Id } from '@/backend/http'
import { householdKey, type OpenAlarm } from '@/backend/live/alarmRecords'
import { convertRealDevice } from '../../households/info/deviceModelNames'
import { readHouseholds } from '../../households/phoneHouseholds'
import { t } from './texts'

const indoorUnitService = 43
const emergencyCallService = 60
const MaxCount = 10

/** How long an alarm waits to hear which services are on. */
const longestWait = 2000

/**
 * The households that can have alarms, and the named one in any case: an alarm has led here. Those with only the emergency
 * call have no guard mode.
 */
export async function readAlarmHouseholds(named?: Id) {
  const ServiceIds = [indoorUnitService, emergencyCallService]
  const request = communityMainServiceServiceOpenStatus({ ServiceIds }).then((answer) =>
    listOf(dataOf(answer).ServiceOpenStatus),
  )
  // Without the services, the indoor unit itself tells whether it has a mode.
  const services = await (named ? Promise.race([request.catch(() => null), $sleep(longestWait)]) : request)
  const isOn = (service: number, comId: string) =>
    !services ||
    listOf(services.find(({ ServiceId }) => ServiceId === service)?.CommunityServices).some(
      ({ ComId, IsCheck }) => IsCheck && String(ComId) === comId,
    )
  return (await readHouseholds())
    .filter(
      ({ comId, tabletId }) => String(tabletId) === String(named) || ServiceIds.some((service) => isOn(service, comId)),
    )
    .map((household) => ({ ...household, isGuardEnabled: isOn(indoorUnitService, household.comId) }))
}

/** How many alarms are open in all of this phone's households. */
export async function countOpenAlarms() {
  const { LevelBadge } = dataOf(await privateBAAlertEventBadge())
  if (!Array.isArray(LevelBadge)) throw new Error('The answer has no counts') // it must not read as "safe"
  return listOf(LevelBadge).reduce((sum, { Count }) => sum + Count, 0)
}

/** A page of the household's alarms, the latest first. */
export async function readAlarms(tabletId: Id, MaxId?: Id) {
  const page = dataOf(await privateBAAlertEvent({ TabletIds: [tabletId], MaxCount, MaxId }))
  if (!Object.hasOwn(page, 'EventList')) throw new Error('The answer has no alarm list') // it must not read as "safe"
  const items = listOf(page.EventList)
  return { items, next: items.length < MaxCount ? null : page.LastId }
}

/** An alarm that the home page knows of, for the list until that has it. */
export const announcedAlarm = ({ key, id = key, what = '', level, time }: OpenAlarm): PrivateAlarmEvent => ({
  Id: id,
  TagName: what,
  TagMean: what,
  TagLevel: level || 4,
  IsNormal: false,
  CreatedTime: formatDate(time, 'YYYY/MM/DD HH:mm:ss') || '-',
  ResolveTime: '',
  Reporter: '',
  ReporterType: 1,
})

/** What the home page knows an alarm from has no id. */
export const findAlarm = (alarms: PrivateAlarmEvent[], alarm: PrivateAlarmEvent) =>
  alarms.find((other) => String(other.Id) === String(alarm.Id) || householdKey('', other) === householdKey('', alarm))

type AlarmState = Pick<PrivateAlarmEvent, 'IsNormal' | 'TagLevel'>

/** Those that are over keep their order, at the end. */
export function worstFirst<Alarm extends AlarmState>(alarms: Alarm[]) {
  const urgency = ({ IsNormal, TagLevel }: Alarm) => (IsNormal ? -1 : TagLevel)
  return [...alarms].sort((a, b) => urgency(b) - urgency(a))
}

/** The worst level of the open alarms. Levels below 3 don't count. */
export function warningStatus(alarms: AlarmState[]) {
  const isOpenAt = (level: number) => alarms.some(({ IsNormal, TagLevel }) => !IsNormal && TagLevel === level)
  return isOpenAt(4) ? 'l4' : isOpenAt(3) ? 'l3' : 'safe'
}

export const getReporter = ({ Reporter, ReporterType }: Pick<PrivateAlarmEvent, 'Reporter' | 'ReporterType'>) =>
  ReporterType === 2 && Reporter ? `${t('CloudMachine.Manager')} - ${Reporter}` : convertRealDevice(Reporter)
