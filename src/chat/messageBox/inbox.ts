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

/**
 * The lists of messages, in the order of their tabs. `rows` and `count` are the host's names. Of the lists with unread
 * messages, the one with the lowest `rank` opens first.
 */
export const listKinds = {
  notices: {
    label: 'MessageBox.Tab1',
    logLabel: 'Tab_我的提醒',
    rows: 'Notices',
    count: 'Notice',
    rank: 1,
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
    rank: 3,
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
    rank: 2,
    loadPage: notificationBoxLoadSharings,
    readAll: notificationBoxReadAllSharings,
    remove: notificationBoxRemoveSharings,
    removeAll: notificationBoxRemoveAllSharings,
  },
} as const

export type ListTab = keyof typeof listKinds
export type BoxTab = ListTab | 'chat'

export const listTabs = Object.keys(listKinds) as ListTab[]

export const firstTab = (counts: Partial<UnreadCounts>) =>
  listTabs
    .filter((tab) => (counts[listKinds[tab].count] ?? 0) > 0)
    .sort((a, b) => listKinds[a].rank - listKinds[b].rank)[0] ?? 'notices'

/** Pushes of the feature "Default" are news of the platform. */
export const tabOfPush = (feature: string): ListTab => (feature === 'Default' ? 'news' : 'notices')
