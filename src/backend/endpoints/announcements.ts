/*
 * Reads a community's announcements and marks them as read, using the device client throughout.
 * Lists and the banner return short entries; the detail request takes an entry's `Id` and returns
 * the full text with attachments. Nothing is stored here, so callers must update their own copies
 * after marking announcements as read.
 */
import { apiRequest } from '../hosts'
import type { Id, Page } from '../http'

const { device } = apiRequest

export interface Announcement {
  Id: Id
  Title: string
  Start: string
  InsDate: string
  TypeName: string
  /** 1 and 2 are pinned. */
  IsTop: number
  AlreadyRead: boolean
}

export interface AnnouncementDetail {
  Title: string
  CreateDate: string
  Type: string
  /** HTML */
  Detail: string
  /** Type 1 is a photo, every other one a document. */
  AttachedFile: { Type: number; Url: string }[]
}

export const announcementCommunityList = (query: Page & { ComId: string; Types?: Id }) =>
  device.get<{ Announcements: Announcement[] }>('/v3.24/Announcement/Community/List', query)
export const announcementOfficialList = (query: Page & { ComId: string }) =>
  device.get<{ Announcements: Announcement[] }>('/v3.24/Announcement/Official/List', query)
/**
 * `Announcement` can be null, so check it before reading its fields; the unread count is a
 * separate field beside it.
 */
export const announcementOfficialBanner = (query: { ComId: string }) =>
  device.get<{ Announcement: Announcement | null; UnReadCount: number }>('/v3.24/Announcement/Official/Banner', query)
/**
 * The query keys are lower case here, `com_id` and `id`, unlike the `ComId` of the list requests.
 */
export const getAnnouncementDetail = (query: { com_id?: string; id: Id }) =>
  device.get<AnnouncementDetail>('/v3.2/Announcement/Detail', query)
export const announcementReadAll = (body: { ComId: string }) =>
  device.put('/Announcement/ReadAll', body, { retryable: true })

/** The communities in which an announcement is published. */
export const announcementComIds = (AnnouncementId: Id) =>
  device.get<{ ComIds: string[] }>('/Announcement/ComIds', { AnnouncementId })

/** The categories of announcements. */
export const customTypeList = (query: { ComId: string; CustomType: 'AnnouncementType' }) =>
  device.get<{ List: { Id: Id; Name: string; Value: string }[] }>('/CustomType/List', query)
