import { joinTexts, listOf, recordsOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import type { PushNotification } from '@/device/push/push'
import { readCommunityInfo } from '../community/communityList'
import { baAlertCommunityEvent, privateBAAlertEvent, type HotAlarms } from '../endpoints/alerts'
import { askHost, dataOf, rethrow, type Id } from '../http'
import type { CommunityInfo } from '../records/households'
import { clockError } from '../session/membership'
import type { CommunityEntry } from '../store/communities'

/** An open alarm: of a household if it has a `tabletId`, otherwise of a community's device. */
export interface OpenAlarm {
  /** Tells alarms apart, also at the same place. */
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
  /** Needs no notice: somebody has closed it or opened the alarm's page, or a push tells of the alarm. */
  isAcknowledged?: boolean
  /** What a push has said about the alarm, and when */
  push?: PushNotification
  heardAt?: number
  /** The host doesn't list the alarm yet. */
  isMissing?: boolean
  /** The push says what no page does, such as that people must leave: an earlier one has told of the alarm, or it has no id. */
  isMessage?: boolean
}

type EventOf<Kind extends keyof HotAlarms> = NonNullable<NonNullable<HotAlarms[Kind]>['Event']>

/** In seconds, as the host's lists have no more. */
const secondOf = (time: string) => Math.floor(timeOf(time) / 1000)

/** The host's summary gives a household's alarm no id. */
export const householdKey = (tabletId: Id, { TagName, CreatedTime }: { TagName?: string; CreatedTime: string }) =>
  `${tabletId} ${TagName} ${secondOf(CreatedTime)}`

const householdAlarm = (event: EventOf<'PrivateBAAlert'>): OpenAlarm => ({
  key: householdKey(event.TabletId, event),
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

export const isLatestOfSource = (alarm: OpenAlarm, index: number, all: OpenAlarm[]) =>
  all.findIndex((first) => sourceOf(first) === sourceOf(alarm)) === index

/** Adds the latest alarm of each other source to the worst ones. */
export const withOthers = (worst: OpenAlarm[], others: OpenAlarm[]) =>
  worst.flatMap((alarm) => {
    const alike = others.filter(({ tabletId }) => !tabletId === !alarm.tabletId)
    return [alarm, ...alike.sort((a, b) => timeOf(b.time) - timeOf(a.time))].filter(isLatestOfSource)
  })

/**
 * The worst alarm of the households and of the communities, each with the latest two others, and a further disaster that
 * lesser alarms would push out. The pages behind them list the rest.
 */
export const forHomePage = (alarms: OpenAlarm[]) =>
  [true, false].flatMap((isHousehold) => {
    const latest = alarms.filter(({ tabletId }) => Boolean(tabletId) === isHousehold)
    const disaster = latest.slice(3).find(({ level }) => level === 4)
    return [...latest.slice(0, 3), ...(disaster ? [disaster] : [])].sort((a, b) => b.level - a.level)
  })

/** Some alarms are never closed. They interrupt nobody for longer than this. */
const longestNews = 24 * 3600_000

/** By the phone's clock. */
const toldAt = ({ time, heardAt = timeOf(time) + clockError() }: OpenAlarm) => heardAt

export const isRecent = (alarm: OpenAlarm) => !(Date.now() - toldAt(alarm) > longestNews)

const urgencyOf = ({ level, isMessage }: OpenAlarm) => (level || 4) + (isMessage ? 0.5 : 0)

/** The worst first, and of those the latest news. */
export const byUrgency = (a: OpenAlarm, b: OpenAlarm) => urgencyOf(b) - urgencyOf(a) || toldAt(b) - toldAt(a)

/** Lesser alarms, such as an empty battery, aren't warned of, and the host may leave them out of its counts. */
export const isUrgent = ({ TagLevel }: { TagLevel: number }) => TagLevel >= 3

/** What a push says about an urgent alarm; null for a lesser one, which is told of like anything else. */
export function pushedAlarm(push: PushNotification): OpenAlarm | null {
  const { title, message, additionalData } = push
  const { Details, Id: id, foreground } = additionalData as { Details?: unknown; Id?: Id; foreground?: boolean }
  const { ComId, TabletId, TagLevel } = (Details ?? {}) as Partial<Record<string, Id>>
  const level = Number(TagLevel) || 0
  if (level && !isUrgent({ TagLevel: level })) return null
  const key = joinTexts([TabletId && 'push', id || Math.random()])
  const time = foreground ? new Date().toISOString() : '' // a tapped notification may be hours old
  const place = { comId: joinTexts([ComId]), tabletId: TabletId }
  return { key, ...place, id, community: title, what: message, level, time, heardAt: Date.now(), push }
}

/** The host may hear of an alarm later than the phone. */
const timeToList = 2 * 60_000

const isListed = ({ key }: OpenAlarm, listed: OpenAlarm[]) => listed.some((alarm) => alarm.key === key)

/** No longer misses an alarm that the host lists now, or would by now. */
export const withoutListed = (pushes: OpenAlarm[], listed: OpenAlarm[]) =>
  pushes.map((push) => {
    const mayBeLate = Date.now() - (push.heardAt ?? 0) < timeToList
    return { ...push, isMissing: push.isMissing && mayBeLate && !isListed(push, listed) }
  })

/** Adds what only this phone knows about the alarms that a host lists. Whoever has acknowledged a later one knows them. */
export const withKnown = (listed: OpenAlarm[], known: OpenAlarm[], pushes: OpenAlarm[]) =>
  listed.map((alarm) => {
    const same = known.find(({ key }) => key === alarm.key)
    const later = known.find((other) => sourceOf(other) === sourceOf(alarm) && timeOf(other.time) > timeOf(alarm.time))
    return { ...alarm, isAcknowledged: isListed(alarm, pushes) || (same ?? later)?.isAcknowledged }
  })

/** A detector's report comes at once, unless somebody has tapped it later. What else comes later, people have to say. */
const longestReport = 60_000
const isLate = ({ time, heardAt = 0 }: OpenAlarm, alarmTime: string) =>
  !!time && heardAt - timeOf(alarmTime) - clockError() > longestReport

const isSameAlarm = (a: OpenAlarm, b: OpenAlarm) =>
  !!a.id && String(a.id) === String(b.id) && !a.tabletId === !b.tabletId

/** Adds a push to those before it. One that comes twice replaces the first, unless that was answered. */
export function withPush(push: OpenAlarm, pushes: OpenAlarm[], listed: OpenAlarm[]) {
  const earlier = pushes.filter((other) => isSameAlarm(other, push))
  const copy = earlier.find((other) => !other.isAcknowledged && other.push?.message === push.push?.message)
  const key = earlier[0]?.key ?? push.key
  const known = listed.find((alarm) => alarm.key === key)
  const hasPage = push.id && (push.comId || push.tabletId)
  const isMessage = copy ? copy.isMessage : !hasPage || earlier.length > 0 || (!!known && isLate(push, known.time))
  const others = pushes.filter((other) => other !== copy)
  return [
    { ...push, key, isMissing: !known, isMessage },
    ...others.map((other) => (earlier.includes(other) ? { ...other, isMissing: false } : other)),
  ]
}

/** Also of alarms that are over. */
const MaxCount = 50

/** By which keys a home's latest alarms are listed, and whether they are over, by the ids in their pushes. */
async function identify({ comId, tabletId }: OpenAlarm) {
  if (!comId && !tabletId) return []
  if (!tabletId) {
    const { EventList } = dataOf(await baAlertCommunityEvent(comId, { Level: [3, 4], MaxCount }))
    return listOf(EventList).map(({ Id, StageType, CreatedTime: time }) => {
      return { id: Id, key: String(Id), time, isOver: StageType > 1 }
    })
  }
  const { EventList } = dataOf(await privateBAAlertEvent({ TabletIds: [tabletId], MaxCount }))
  return listOf(EventList).map((event) => {
    return { id: event.Id, key: householdKey(tabletId, event), time: event.CreatedTime, isOver: event.IsNormal }
  })
}

const homeOf = ({ comId, tabletId }: OpenAlarm) => joinTexts([comId, tabletId])

/** Finds announced alarms at the host, which may not know them yet. What is over needs no notice, but for a message. */
export async function identifyAll(pushes: OpenAlarm[]) {
  const open = pushes.filter(({ id, isMissing, isAcknowledged }) => id && (isMissing || !isAcknowledged))
  const homes = new Map(open.map((push) => [homeOf(push), push]))
  const lists = await Promise.all(
    Array.from(homes, async ([home, push]) => [home, await identify(push).catch(() => [])] as const),
  )
  const events = new Map(lists)
  return (push: OpenAlarm): OpenAlarm => {
    const event = events.get(homeOf(push))?.find(({ id }) => String(id) === String(push.id))
    if (!event) return push
    const { key, time, isOver } = event
    const isMessage = push.isMessage || isLate(push, time)
    if (!isOver) return { ...push, key, isMessage }
    return { ...push, key, isMessage, isMissing: false, isAcknowledged: push.isAcknowledged || !isMessage }
  }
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
