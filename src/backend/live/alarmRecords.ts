import { isPlainObject, joinTexts, listOf, recordsOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import type { PushNotification } from '@/device/push/push'
import { readCommunityInfo, type CommunityInfo } from '../community/communityList'
import {
  baAlertCommunityEvent,
  baAlertCommunityEventById,
  privateBAAlertEvent,
  type HotAlarms,
} from '../endpoints/alerts'
import { askHost, dataOf, rethrow, type Id } from '../http'
import type { CommunityEntry } from '../store/communities'

/** An open alarm: of a household if it has a `tabletId`, otherwise of a community's device. */
export interface OpenAlarm {
  /** Tells a new alarm from one that has been seen, also at the same place. */
  key: string
  comId: string
  tabletId?: Id
  id?: Id
  community?: string
  /** The household, or the place in the community. */
  where?: string
  what?: string
  /** From 1 to 4; 0 if unknown. */
  level: number
  /** Empty if unknown. */
  time: string
  /** 0 unprocessed, 1 processing */
  stage?: number
  /** More alarms are open in the households, or in the communities. */
  hasOthers?: boolean
  /** When a push has told of it. */
  heardAt?: number
}

type EventOf<Kind extends keyof HotAlarms> = NonNullable<NonNullable<HotAlarms[Kind]>['Event']>

const householdAlarm = (event: EventOf<'PrivateBAAlert'>): OpenAlarm => ({
  key: `${event.TabletId} ${event.TagName} ${Math.floor(timeOf(event.CreatedTime) / 1000)}`,
  comId: String(event.CommunityId),
  tabletId: event.TabletId,
  community: event.CommunityName,
  where: event.TabletNote,
  what: event.TagName,
  level: event.TagLevel,
  time: event.CreatedTime,
})

const communityAlarm = (event: EventOf<'PublicBAAlert'>): OpenAlarm => ({
  key: String(event.Id),
  comId: String(event.CommunityId),
  id: event.Id,
  community: event.CommunityName,
  where: event.AssetPosition,
  what: event.TagMean,
  level: event.TagLevel,
  time: event.CreatedTime,
  stage: event.CurrentStageType,
})

/** The worst alarm of the households, and that of the communities. */
export function worstAlarms(answer: HotAlarms | null) {
  const { PrivateBAAlert: households, PublicBAAlert: communities } = answer ?? {}
  const alarms: OpenAlarm[] = []
  // The host may also send an empty event.
  if (households?.Event?.CommunityId)
    alarms.push({ ...householdAlarm(households.Event), hasOthers: households.HasMoreThanOneEvent })
  if (communities?.Event?.CommunityId)
    alarms.push({ ...communityAlarm(communities.Event), hasOthers: communities.HasMoreThanOneEvent })
  return alarms
}

/** The same for alarms that read the same, such as those of a detector that goes off again and again. */
const sourceOf = ({ comId, tabletId, where, what }: OpenAlarm) =>
  JSON.stringify(tabletId ? [String(tabletId), what] : [comId, where, what])

/**
 * Adds the latest alarms of two other sources to each of the worst ones, and a further disaster that lesser alarms would
 * push out. The pages behind them list the rest.
 */
export const withOthers = (worst: OpenAlarm[], others: OpenAlarm[]) =>
  worst.flatMap((alarm) => {
    if (!alarm.hasOthers) return [alarm]
    const alike = others.filter(({ tabletId }) => !tabletId === !alarm.tabletId)
    const latest = [alarm, ...alike.sort((a, b) => timeOf(b.time) - timeOf(a.time))].filter(
      (other, index, all) => all.findIndex((first) => sourceOf(first) === sourceOf(other)) === index,
    )
    const disaster = latest.slice(3).find(({ level }) => level === 4)
    return [...latest.slice(0, 3), ...(disaster ? [disaster] : [])].sort((a, b) => b.level - a.level)
  })

/** Lesser alarms, such as an empty battery, aren't warned of, and the host may leave them out of its counts. */
export const isUrgent = ({ TagLevel }: { TagLevel: number }) => TagLevel >= 3

/** What a push says about an alarm; null if the home page wouldn't tell of it. */
export function pushedAlarm({ title, message, additionalData }: PushNotification): OpenAlarm | null {
  const { Details, Id: id, foreground } = additionalData as { Details?: unknown; Id?: Id; foreground?: boolean }
  const { ComId, TabletId, TagLevel } = (isPlainObject(Details) ? Details : {}) as Partial<Record<string, Id>>
  const level = Number(TagLevel) || 0
  if (level && !isUrgent({ TagLevel: level })) return null
  const key = joinTexts([TabletId && 'push', id]) // a household's alarm has no id in the host's answer
  const time = foreground ? new Date().toISOString() : '' // a tapped notification may be hours old
  return { key, comId: joinTexts([ComId]), tabletId: TabletId, id, community: title, what: message, level, time }
}

/** The host may hear of an alarm later than the phone, and its clock may differ. */
const timeToList = 2 * 60_000

/** Whether an alarm that a push has announced may be open although the host doesn't list it. */
export function isStillMissing(push: OpenAlarm, listed: OpenAlarm[]) {
  const isListed = ({ id, tabletId, level, time }: OpenAlarm) =>
    push.tabletId
      ? String(tabletId) === String(push.tabletId) &&
        (!push.level || level === push.level) &&
        (!push.time || timeOf(time) > timeOf(push.time) - timeToList)
      : !tabletId && String(id) === String(push.id)
  return Date.now() - (push.heardAt ?? 0) < timeToList && !listed.some(isListed)
}

const MaxCount = 10

async function isClosed({ comId, tabletId, id = '' }: OpenAlarm) {
  if (!tabletId) return dataOf(await baAlertCommunityEventById(comId, id)).StageType > 1
  const { EventList } = dataOf(await privateBAAlertEvent({ TabletIds: [tabletId], MaxCount }))
  return listOf(EventList).some(({ Id, IsNormal }) => IsNormal && String(Id) === String(id))
}

/** Which of these are over. The host's summary has only open alarms: one that it lacks may also be too new for it. */
export async function closedAmong(alarms: OpenAlarm[]) {
  const closed = await Promise.all(alarms.map((alarm) => isClosed(alarm).catch(() => false)))
  return alarms.filter((_, index) => closed[index])
}

async function readHousehold({ Id, Community, TabletId, TabletNote }: CommunityInfo) {
  const { EventList } = dataOf(await privateBAAlertEvent({ TabletIds: [TabletId], MaxCount }))
  const household = { CommunityId: String(Id), CommunityName: Community, TabletId, TabletNote }
  return listOf(EventList)
    .filter((event) => !event.IsNormal && isUrgent(event))
    .map((event) => householdAlarm({ ...event, ...household }))
}

async function readCommunity({ id: CommunityId, community: CommunityName }: CommunityEntry) {
  const { EventList } = dataOf(await baAlertCommunityEvent(CommunityId, { Level: [3, 4], Stage: [0, 1], MaxCount }))
  return listOf(EventList).map((event) =>
    communityAlarm({ ...event, CommunityId, CommunityName, CurrentStageType: event.StageType }),
  )
}

/** Where more alarms are open than the worst ones, reads the latest of each home. If a host refuses, the `known` ones stay. */
export async function readOthers(worst: OpenAlarm[], communities: CommunityEntry[], known: OpenAlarm[]) {
  const kinds = worst.filter(({ hasOthers }) => hasOthers).map(({ tabletId }) => (tabletId ? 'household' : 'community'))
  const households = kinds.includes('household') ? recordsOf(await readCommunityInfo()) : []
  const read = (alarms: Promise<OpenAlarm[]>, isFromThere: (alarm: OpenAlarm) => boolean) =>
    askHost(alarms, { yes: (listed) => listed, no: () => known.filter(isFromThere), unknown: rethrow })
  const alarms = await Promise.all([
    ...households.map((household) =>
      read(readHousehold(household), ({ tabletId }) => String(tabletId) === String(household.TabletId)),
    ),
    ...(kinds.includes('community') ? communities : []).map((community) =>
      read(readCommunity(community), ({ tabletId, comId }) => !tabletId && comId === community.id),
    ),
  ])
  return alarms.flat()
}
