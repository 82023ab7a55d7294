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

/** The lists of messages, in the order of their tabs. `rows` and `count` are the host's names. */
export const listKinds = {
  notices: {
    label: 'MessageBox.Tab1',
    logLabel: 'Tab_我的提醒',
    rows: 'Notices',
    count: 'Notice',
    loadPage: notificationBoxLoadNotices,
    readAll: notificationBoxReadAllNotices,
    remove: notificationBoxRemoveNotices,
    removeAll: notificationBoxRemoveAllNotices,
  },
  news: {
    label: 'MessageBox.Tab2',
    logLabel: 'Tab_平台訊息',
    rows: 'News',
    count: 'News',
    loadPage: notificationBoxLoadNews,
    readAll: notificationBoxReadAllNews,
    remove: notificationBoxRemoveNews,
    removeAll: notificationBoxRemoveAllNews,
  },
  sharings: {
    label: 'MessageBox.Tab3',
    logLabel: 'Tab_共享圈',
    rows: 'Sharings',
    count: 'Sharing',
    loadPage: notificationBoxLoadSharings,
    readAll: notificationBoxReadAllSharings,
    remove: notificationBoxRemoveSharings,
    removeAll: notificationBoxRemoveAllSharings,
  },
} as const

export type ListTab = keyof typeof listKinds
export type BoxTab = ListTab | 'chat'

export const listTabs = Object.keys(listKinds) as ListTab[]

/** Personal notices come first, then what neighbours shared, then the platform's news. */
export const firstTab = (counts: Partial<UnreadCounts>): ListTab =>
  (['notices', 'sharings', 'news'] as const).find((tab) => (counts[listKinds[tab].count] ?? 0) > 0) ?? 'notices'

/** Pushes of the feature "Default" are news of the platform; all others concern the user. */
export const tabOfPush = (feature: string): ListTab => (feature === 'Default' ? 'news' : 'notices')
