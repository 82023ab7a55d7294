import {
  notificationBoxLoadNews,
  notificationBoxLoadNotices,
  notificationBoxLoadSharings,
  notificationBoxReadAllNews,
  notificationBoxReadAllNotices,
  notificationBoxReadAllSharings,
  notificationBoxRemoveAllNews,
  notificationBoxRemoveAllNotices,
  notificationBoxRemoveAllSharings,
  notificationBoxRemoveNews,
  notificationBoxRemoveNotices,
  notificationBoxRemoveSharings,
} from '@/backend/endpoints/notificationBox'
import type { UnreadCounts } from '@/backend/store/messages'

/** The tabs of the message box, in their order. The first three are lists of messages. */
export const BoxTab = { notices: 0, news: 1, sharings: 2, chat: 3 } as const
export type BoxTab = (typeof BoxTab)[keyof typeof BoxTab]
export type ListTab = Exclude<BoxTab, typeof BoxTab.chat>

export const listTabs = [BoxTab.notices, BoxTab.news, BoxTab.sharings] as const

/** What differs between the three lists. */
export const inbox = [
  {
    rows: 'Notices',
    count: 'Notice',
    loadPage: notificationBoxLoadNotices,
    readAll: notificationBoxReadAllNotices,
    remove: notificationBoxRemoveNotices,
    removeAll: notificationBoxRemoveAllNotices,
  },
  {
    rows: 'News',
    count: 'News',
    loadPage: notificationBoxLoadNews,
    readAll: notificationBoxReadAllNews,
    remove: notificationBoxRemoveNews,
    removeAll: notificationBoxRemoveAllNews,
  },
  {
    rows: 'Sharings',
    count: 'Sharing',
    loadPage: notificationBoxLoadSharings,
    readAll: notificationBoxReadAllSharings,
    remove: notificationBoxRemoveSharings,
    removeAll: notificationBoxRemoveAllSharings,
  },
] as const

/** Personal notices come first, then what neighbours shared, then the platform's news. */
export const firstTab = ({ Notice = 0, News = 0, Sharing = 0 }: Partial<UnreadCounts>): ListTab =>
  Notice > 0 ? BoxTab.notices : Sharing > 0 ? BoxTab.sharings : News > 0 ? BoxTab.news : BoxTab.notices

/** Pushes of the feature "Default" are news of the platform; all others concern the user. */
export const tabOfPush = (feature: string): ListTab => (feature === 'Default' ? BoxTab.news : BoxTab.notices)
