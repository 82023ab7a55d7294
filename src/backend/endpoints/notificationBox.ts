/*
 * Sends every message box operation through one helper, which adds the device code and default
 * options to the request. Two thin variants of it serve operations that return no data: marks keep
 * the default of being retryable, removals switch it off. Callers start with the first pages of
 * the three lists, load older messages list by list, and then mark or remove messages by id or a
 * whole list at once.
 */
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { notificationBoxRequest } from '../hosts'
import type { Id } from '../http'
import type { UnreadCounts } from '../store/messages'

// The message box belongs to the device, not to the member. It has three lists: notices, news and shared items.

/** Every request identifies the device; responses have no envelope. */
const post = <T>(operation: string, body?: object, options: { bare?: 'text'; retryable?: boolean } = {}) =>
  notificationBoxRequest.device.post<T>(
    `/NotificationBox/${operation}`,
    { DeviceCode: $getLocalStorageControl('code'), ...body },
    { bare: true, retryable: true, ...options },
  )

// Marks and removals say nothing in return.
const mark = (operation: string, body?: object) => post(operation, body, { bare: 'text' })
/**
 * Options are spread after the defaults in `post`, so this `retryable: false` replaces the `true`
 * there. Moving the spread to the front would make removals retryable.
 */
const remove = (operation: string, body?: object) => post(operation, body, { bare: 'text', retryable: false })

export interface NotificationBoxMessage {
  Id: Id
  HasRead: boolean
  PushingTime: string
  Message: {
    /**
     * Title, body and `Data` can each be null, so a message may have no text or no target.
     */
    Title: string | null
    Body: string | null
    /** The target of a tap. */
    Data: {
      FeatureName?: string
      Id?: Id
      Type?: Id
      StatuteId?: Id
      orderId?: Id
      GoogleAnalyticsKey?: string
      Details?: Record<string, unknown>
    } | null
  }
  Files?: { MimeType: string; Metadata?: { Duration?: string } }[]
}

export const notificationBoxRegisterCache = () => post('RegisterCache', undefined, { bare: 'text' })

/**
 * Without a body, the spread of `undefined` in `post` adds nothing, and the request carries just
 * `DeviceCode`.
 */
export const notificationBoxCountUnread = () => post<UnreadCounts>('CountUnread')

/**
 * A list can be null instead of empty, and the counts can be missing; handle both before looping
 * or adding up.
 */
interface FirstPages {
  Notices: NotificationBoxMessage[] | null
  News: NotificationBoxMessage[] | null
  Sharings: NotificationBoxMessage[] | null
  UnreadCount?: UnreadCounts
}
export const notificationBoxVisit = () => post<FirstPages>('Visit')

/** Paging: the ten messages before the `PushingTime` of the last one loaded. */
interface Before {
  /**
   * With messages of 12:00, 11:00 and 10:30 loaded, send the time of 10:30. Each list needs its
   * own value, since the lists are paged separately.
   */
  BeforeDateTime: string
}
export const notificationBoxLoadNotices = (body: Before) => post<NotificationBoxMessage[]>('LoadNotices', body)
export const notificationBoxLoadNews = (body: Before) => post<NotificationBoxMessage[]>('LoadNews', body)
export const notificationBoxLoadSharings = (body: Before) => post<NotificationBoxMessage[]>('LoadSharings', body)

interface Chosen {
  NotificationIds: Id[]
}
/**
 * Reading by id names no list, whereas the removals below have one operation per list.
 */
export const notificationBoxReadNotification = (body: { NotificationId: Id }) => mark('ReadNotification', body)
export const notificationBoxBulkReadNotification = (body: Chosen) => mark('BulkReadNotification', body)
export const notificationBoxReadAllNotices = () => mark('ReadAllNotices')
export const notificationBoxReadAllNews = () => mark('ReadAllNews')
export const notificationBoxReadAllSharings = () => mark('ReadAllSharings')

export const notificationBoxRemoveNotices = (body: Chosen) => remove('RemoveNotices', body)
export const notificationBoxRemoveNews = (body: Chosen) => remove('RemoveNews', body)
export const notificationBoxRemoveSharings = (body: Chosen) => remove('RemoveSharings', body)
export const notificationBoxRemoveAllNotices = () => remove('RemoveAllNotices')
export const notificationBoxRemoveAllNews = () => remove('RemoveAllNews')
export const notificationBoxRemoveAllSharings = () => remove('RemoveAllSharings')
