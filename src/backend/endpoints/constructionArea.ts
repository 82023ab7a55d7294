/*
 * Reads what builders offer to residents: the actions for each community, then the types, list and
 * content of announcements, and marks announcements as read. An announcement's `id` from the list
 * is the `ann_id` that fetches its content or its community. A type's `announcement_type_id`
 * narrows the list.
 */
import { constructionRequest } from '../hosts'
import type { Id, Page } from '../http'

const { device } = constructionRequest

// The announcements and services that a builder offers to a community's residents.

export interface BuilderArea {
  com_id: Id
  construction_main_id: number
  group_img: { path: string } | null
  announcement_new_count?: number
  action_list: {
    /** 1 for the announcements. */
    construction_action_id: number
    action_name: string
    IconImageLink: string | null
    app_view: string | null
    action_link: string | null
  }[]
}
export const userGetActionByCom = () => device.get<BuilderArea[]>('/User/GetActionByCom')

/** The community of an announcement. */
export const userGetFirstComByDeviceCode = (query: { ann_id: Id }) =>
  device.get<string>('/User/GetFirstComByDeviceCode', query)

/**
 * Types that are switched off can be in the answer too, so check `status` before offering one as a
 * filter.
 */
interface AnnouncementType {
  announcement_type_id: number
  type_name: string
  sort_idx: number
  source: number
  /** 0 when it is switched off. */
  status: number
  status_name: string
}
export const userGetConstructionAnnouncementTypeByUser = (query: { com_id: string }) =>
  device.get<AnnouncementType[]>('/User/GetConstructionAnnouncementTypeByUser', query)

interface AnnouncementQuery extends Page {
  ComId: string
  /** Empty for all types. */
  AnnTypeId: Id
}
/**
 * `is_top` may arrive as a number or as text, so convert it before comparing: "1" === 1 is false.
 */
interface AnnouncementRow {
  id: number
  title: string
  has_read: boolean
  start_time: string
  type_name: string
  /** 1 and 2 are pinned. */
  is_top: number | string
}
export const userGetConstructionAnnouncementListByUser = (query: AnnouncementQuery) =>
  device.get<{ view: AnnouncementRow[] }>('/User/GetConstructionAnnouncementListByUser', query)

/**
 * Check `status` before showing the rest, since a withdrawn announcement can still be answered
 * with a record.
 */
interface Announcement {
  /** 0 when it was withdrawn. */
  status: number
  title: string
  start_time: string
  type_name: string
  /** HTML */
  body: string
  file_list: { file_path: string; pic_path: { new_path: string }[] }[]
}
export const userGetConstructionAnnouncementDataByApp = (query: { com_id?: string; ann_id: Id }) =>
  device.get<Announcement>('/User/GetConstructionAnnouncementDataByApp', query)

/**
 * The second argument of `put` is the body. `com_id` belongs in the query, so the body stays
 * undefined and the query goes into the options.
 */
export const userInsertAnnouncementReadByAll = (query: { com_id: string }) =>
  device.put('/User/InsertAnnouncementReadByAll', undefined, { query, retryable: true })
