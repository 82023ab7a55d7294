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
  /** When this phone first heard of it, by its own clock. */
  heardAt: number
  /** Needs no notice: somebody has answered it or opened a page that shows the alarm, or a push tells of it. */
  isAnswered?: boolean
  /** The push, if this is what one has said. */
  push?: PushNotification
  /** The push is about an alarm that was known, or about none: it says more, such as that people must leave. */
  saysMore?: boolean
  /** The host has listed the push's alarm. */
  isListed?: boolean
}

/** What the host says about an alarm. */
type ListedAlarm = Omit<OpenAlarm, 'heardAt'>

type EventOf<Kind extends keyof HotAlarms> = NonNullable<NonNullable<HotAlarms[Kind]>['Event']>

/** In seconds, as the host's lists have no more. */
const secondOf = (time: string) => Math.floor(timeOf(time) / 1000)

/** The host's summary gives a household's alarm no id. */
export const householdKey = (tabletId: Id, { TagName, CreatedTime }: { TagName?: string; CreatedTime: string }) =>
  `${tabletId} ${TagName} ${secondOf(CreatedTime)}`

const householdAlarm = (event: EventOf<'PrivateBAAlert'>): ListedAlarm => ({
  key: householdKey(event.TabletId, event),
  comId: String(event.CommunityId),
  tabletId: event.TabletId,
  community: event.CommunityName,
  where: event.TabletNote,
  what: event.TagName,
  level: event.TagLevel,
  time: event.CreatedTime,
})

const communityAlarm = (event: EventOf<'PublicBAAlert'>): ListedAlarm => ({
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
  const alarms: ListedAlarm[] = []
  // The host may also send an empty event.
  if (households?.Event?.CommunityId)
    alarms.push({ ...householdAlarm(households.Event), hasOthers: households.HasMoreThanOneEvent })
  if (communities?.Event?.CommunityId)
    alarms.push({ ...communityAlarm(communities.Event), hasOthers: communities.HasMoreThanOneEvent })
  return alarms
}

/** Tells households and communities apart. */
export const homeOf = ({ comId, tabletId }: ListedAlarm) => (tabletId ? `household ${tabletId}` : comId)

/** The same for alarms that read the same, such as those of a detector that goes off again and again. */
const sourceOf = ({ comId, tabletId, where, what }: OpenAlarm) =>
  JSON.stringify(tabletId ? [String(tabletId), what] : [comId, where, what])

export const isLatestOfSource = (alarm: OpenAlarm, index: number, all: OpenAlarm[]) =>
  all.findIndex((first) => sourceOf(first) === sourceOf(alarm)) === index

/** Adds the others to the worst ones, the latest first. */
export const withOthers = (worst: ListedAlarm[], others: ListedAlarm[]) =>
  worst.flatMap((alarm) => {
    const alike = others.filter(({ key, tabletId }) => !tabletId === !alarm.tabletId && key !== alarm.key)
    return [alarm, ...alike.sort((a, b) => timeOf(b.time) - timeOf(a.time))]
  })

/**
 * The worst alarm of the households and of the communities, each with the latest two others, and a further disaster that
 * lesser alarms would push out. The pages behind them list the rest.
 */
export const forHomePage = (alarms: OpenAlarm[]) =>
  [true, false].flatMap((isHousehold) => {
    const latest = alarms.filter(({ tabletId }) => Boolean(tabletId) === isHousehold).filter(isLatestOfSource)
    const disaster = latest.slice(3).find(({ level }) => level === 4)
    return [...latest.slice(0, 3), ...(disaster ? [disaster] : [])].sort((a, b) => b.level - a.level)
  })

/** Some alarms are never closed. They interrupt nobody for longer than this. */
const longestNews = 24 * 3600_000

/** By the phone's clock. */
const raisedAt = ({ push, time, heardAt }: OpenAlarm) => (push ? heardAt : timeOf(time) + clockError())

export const isRecent = (alarm: OpenAlarm) => !(Date.now() - raisedAt(alarm) > longestNews)

/** At the same level, people's words come first, and then the own household. */
const urgencyOf = ({ level, saysMore, tabletId }: OpenAlarm) =>
  (level || 4) + (saysMore ? 0.5 : 0) + (tabletId ? 0.25 : 0)

/** The worst first, and of those the latest. */
export const byUrgency = (a: OpenAlarm, b: OpenAlarm) => urgencyOf(b) - urgencyOf(a) || raisedAt(b) - raisedAt(a)

/** Lesser alarms, such as an empty battery, aren't warned of, and the host may leave them out of its counts. */
export const isUrgent = ({ TagLevel }: { TagLevel: number }) => TagLevel >= 3

/** What a push says about an urgent alarm; null for a lesser one, which is told of like anything else. */
export function pushedAlarm(push: PushNotification): OpenAlarm | null {
  const { title, message, additionalData } = push
  const { Details, Id: id, foreground } = additionalData as { Details?: unknown; Id?: Id; foreground?: boolean }
  const { ComId, TabletId, TagLevel } = (Details ?? {}) as Partial<Record<string, Id>>
  const level = Number(TagLevel) || 0
  if (level && !isUrgent({ TagLevel: level })) return null
  const key = `push ${Math.random()}`
  const time = foreground ? new Date().toISOString() : '' // a tapped notification may be hours old
  const place = { comId: joinTexts([ComId]), tabletId: TabletId }
  return { key, ...place, id, community: title, what: message, level, time, heardAt: Date.now(), push }
}

const isSameEvent = (one: ListedAlarm, other: ListedAlarm) =>
  !!one.id && String(one.id) === String(other.id) && homeOf(one) === homeOf(other)

/** Whether the host lists what the push is about. Its summary gives a household's alarms no id. */
export const isListedIn = (alarms: ListedAlarm[]) => (push: OpenAlarm) =>
  alarms.some((alarm) => (push.tabletId ? homeOf(push) === homeOf(alarm) : isSameEvent(push, alarm)))

/** Adds what only this phone knows about the alarms that the host lists. The words of a push are better than a second line. */
export const withKnown = (listed: ListedAlarm[], known: OpenAlarm[], pushes: OpenAlarm[]) =>
  listed.map((alarm): OpenAlarm => {
    const { heardAt = Date.now(), isAnswered } = known.find(({ key }) => key === alarm.key) ?? {}
    return { ...alarm, heardAt, isAnswered: isAnswered || pushes.some((push) => isSameEvent(push, alarm)) }
  })

/** An alarm's own push may come after the host's list. */
const timeToArrive = 10_000

/** Puts a push before the others. What a tapped notification says about a known alarm has been read. */
export function withPush(push: OpenAlarm, pushes: OpenAlarm[], alarms: OpenAlarm[], isTapped: boolean) {
  const known = alarms.filter(({ heardAt }) => push.heardAt - heardAt > timeToArrive)
  const isKnown = [...pushes, ...known].some((other) => isSameEvent(push, other))
  return isKnown && isTapped ? pushes : [{ ...push, saysMore: !push.id || isKnown }, ...pushes]
}

/** Once an alarm is over, so is the push that told of it. What else people have said stays. */
export const settled = (pushes: OpenAlarm[], listed: ListedAlarm[]) => {
  const isOpen = isListedIn(listed)
  return pushes.map((push) => {
    const isOver = push.isListed && !push.saysMore && !isOpen(push)
    return { ...push, isListed: push.isListed || isOpen(push), isAnswered: push.isAnswered || isOver }
  })
}

/** Also of alarms that are over. */
const MaxCount = 50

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
export async function readOthers(worst: ListedAlarm[], communities: CommunityEntry[], known: ListedAlarm[]) {
  const kinds = worst.filter(({ hasOthers }) => hasOthers).map(({ tabletId }) => (tabletId ? 'household' : 'community'))
  const households = kinds.includes('household') ? recordsOf(await readCommunityInfo()) : []
  const read = (alarms: Promise<ListedAlarm[]>, isFromThere: (alarm: ListedAlarm) => boolean) =>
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
