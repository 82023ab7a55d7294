import { listOf } from '@/base/data'
import { privateBAAlertEvent, privateBAAlertEventBadge, type PrivateAlarmEvent } from '@/backend/endpoints/alerts'
import { communityMainServiceServiceOpenStatus } from '@/backend/endpoints/communities'
import { dataOf, type Id } from '@/backend/http'
import { convertRealDevice } from '../../households/info/deviceModelNames'
import { readHouseholds } from './guardHouseholds'
import { t } from './texts'

const indoorUnitService = 43
const emergencyCallService = 60
const MaxCount = 10

/** The households that can have alarms. Those with only the emergency call have no guard mode. */
export async function readAlarmHouseholds() {
  const ServiceIds = [indoorUnitService, emergencyCallService]
  const services = listOf(dataOf(await communityMainServiceServiceOpenStatus({ ServiceIds })).ServiceOpenStatus)
  const isOn = (service: number, comId: string) =>
    listOf(services.find(({ ServiceId }) => ServiceId === service)?.CommunityServices).some(
      ({ ComId, IsCheck }) => IsCheck && String(ComId) === comId,
    )
  return (await readHouseholds())
    .filter(({ comId }) => ServiceIds.some((service) => isOn(service, comId)))
    .map((household) => ({ ...household, isGuardEnabled: isOn(indoorUnitService, household.comId) }))
}

/** How many alarms are open in all of this phone's households. */
export async function countOpenAlarms() {
  const { LevelBadge } = dataOf(await privateBAAlertEventBadge())
  if (!Array.isArray(LevelBadge)) throw new Error('The answer has no counts') // it must not read as "safe"
  return listOf(LevelBadge).reduce((sum, { Count }) => sum + Count, 0)
}

async function readPage(tabletId: Id, MaxId?: Id) {
  const page = dataOf(await privateBAAlertEvent({ TabletIds: [tabletId], MaxCount, MaxId }))
  if (!Object.hasOwn(page, 'EventList')) throw new Error('The answer has no alarm list') // it must not read as "safe"
  const items = listOf(page.EventList)
  return { items, next: items.length < MaxCount ? null : page.LastId }
}

/** A page of the household's alarms. The first one reaches down to the last open alarm, however many closed ones came later. */
export async function readAlarms(tabletId: Id, MaxId?: Id) {
  const isFirst = MaxId === undefined
  const [page, openAlarms] = await Promise.all([
    readPage(tabletId, MaxId),
    isFirst ? countOpenAlarms().catch(() => Infinity) : 0,
  ])
  while (page.next && page.items.filter(({ IsNormal }) => !IsNormal).length < openAlarms) {
    const { items, next } = await readPage(tabletId, page.next)
    page.items.push(...items)
    page.next = next === page.next ? null : next
  }
  return page
}

/** The worst level of the open alarms. Levels below 3 don't count. */
export function warningStatus(alarms: Pick<PrivateAlarmEvent, 'IsNormal' | 'TagLevel'>[]) {
  const isOpenAt = (level: number) => alarms.some(({ IsNormal, TagLevel }) => !IsNormal && TagLevel === level)
  return isOpenAt(4) ? 'l4' : isOpenAt(3) ? 'l3' : 'safe'
}

export const getReporter = ({ Reporter, ReporterType }: Pick<PrivateAlarmEvent, 'Reporter' | 'ReporterType'>) =>
  ReporterType === 2 && Reporter ? `${t('CloudMachine.Manager')} - ${Reporter}` : convertRealDevice(Reporter)
