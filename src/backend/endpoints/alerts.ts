import { apiRequest } from '../hosts'
import { url, type Id } from '../http'

const { member, device } = apiRequest

/** An alarm of a community's device. Stages: 0 unprocessed, 1 processing, 2 closed by a person, 3 by the system. */
export interface BAAlertEvent {
  Id: Id
  TagMean: string
  /** Severity from 1 to 4; 4 is the worst. */
  TagLevel: number
  AssetPosition: string
  AssetName: string
  StageType: number
  CreatedTime: string
}

interface BAAlertStage {
  PreviousStageType: number | null
  Type: number
  Reporter: string
  Message: string
  ReportedTime: string
}

/** An alarm of a household's own indoor unit. */
export interface PrivateAlarmEvent {
  Id: Id
  TagName: string
  TagMean: string
  TagLevel: number
  IsNormal: boolean
  CreatedTime: string
  ResolveTime: string
  Reporter: string
  ReporterType: number
}

interface Summary<Event> {
  Event?: Event
  HasMoreThanOneEvent: boolean
}

interface HomeAlarm {
  CommunityId: Id
  CommunityName: string
  TagLevel: number
  CreatedTime: string
}

export interface HotAlarms {
  PrivateBAAlert: Summary<HomeAlarm & { TabletId: Id; TabletNote: string; TagName?: string }> | null
  PublicBAAlert: Summary<
    HomeAlarm & { Id: Id; AssetPosition: string; TagMean?: string; CurrentStageType: number }
  > | null
}

export interface DisasterForecast {
  type: string
  icon: string
  cardTitle: string
  dovoContent: string
  cardContent: string
  /** Name of the chart's values. */
  title: string
  unit: string
  logo: string
  tick: { value: number; color: string; label: string }[]
  data: { time: string; value: number }[]
}

export interface Forecasts {
  communityId: Id
  communityName: string
  expiredTime: string
  forecasts: DisasterForecast[]
}

/** One count for each level. */
interface Badge {
  LevelBadge: { Count: number }[]
}

/** Paging cursor: the id of the last row loaded. */
interface Cursor {
  MaxCount: number
  MaxId?: Id
}

export const baAlertCommunityEventBadge = (comId: string) =>
  device.get<Badge>(url`/v3.25/BAAlert/Community/${comId}/Event/Badge`)
export const baAlertCommunityEvent = (comId: string, query: Cursor & { Level: number[]; Stage?: number[] }) =>
  device.get<{ EventList: BAAlertEvent[]; LastId: Id }>(url`/v3.25/BAAlert/Community/${comId}/Event`, query)
export const baAlertCommunityEventById = (comId: string, eventId: Id) =>
  device.get<BAAlertEvent & { TagName: string; StageList?: BAAlertStage[] }>(
    url`/v3.25/BAAlert/Community/${comId}/Event/${eventId}`,
  )
/** The newest open alarms, for the home page. */
export const baAlertHomePageEventHotUnfinished = () => device.get<HotAlarms>('/v4/BAAlert/HomePage/Event/HotUnfinished')

export const privateBAAlertEventBadge = () => device.get<Badge>('/v3.42/PrivateBAAlert/Event/Badge')
export const privateBAAlertEvent = (query: Cursor & { TabletIds: Id[] }) =>
  device.get<{ EventList: PrivateAlarmEvent[]; LastId: Id }>('/v3.42/PrivateBAAlert/Event', query)
/** Closes all open alarms of the household and ends its guard mode. */
export const privateBAAlertEventClose = (body: { TabletId: Id }) =>
  device.patch('/v3.42/PrivateBAAlert/Event/Close', body, { failsLate: true })

export const disasterForecastForecasts = (comId: string) =>
  member.get<Forecasts>(url`/v4.8/DisasterForecast/forecasts/${comId}`)
