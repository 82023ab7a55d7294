import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import {
  notificationBoxVisit,
  refreshNotificationUnreadCount,
  type NotificationBoxMessage,
} from '@/backend/endpoints/notificationBox'
import type { Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { onReloadPages } from '@/shell/page/useLoad'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { inbox, type ListTab } from './inbox'

const pageSize = 10
/** Above this, a badge shows "99+", and the real count has to be asked for. */
const maxCount = 99

async function visit() {
  const pages = (await notificationBoxVisit()).data.Data
  if (pages?.Notices === undefined) throw new Error('No message box')
  return pages
}

/** The three lists of messages with their unread counts. */
export function useInbox() {
  const store = useAppStore()
  let firstPages: ReturnType<typeof visit> | undefined

  function useList({ rows, loadPage }: (typeof inbox)[number]) {
    const read = async (before?: string) => {
      if (firstPages) return (await firstPages)[rows]
      void $firebaseLogEvent('notification_box', '載入更多')
      return (await loadPage({ BeforeDateTime: before ?? '' })).data.Data
    }
    return usePagedLoad<NotificationBoxMessage, string>(
      async (before) => {
        const items = listOf(await read(before))
        return { items, next: items.length < pageSize ? null : items.at(-1)?.PushingTime }
      },
      { id: ({ Id }) => Id, immediate: false, key: () => store.loginStatus, reloads: false },
    )
  }
  const lists = [useList(inbox[0]), useList(inbox[1]), useList(inbox[2])] as const

  /** Fills all three lists with one request. */
  async function loadAll() {
    firstPages = visit()
    const counted = firstPages.then(
      ({ UnreadCount }) => UnreadCount && store.setCountUnread(UnreadCount),
      () => undefined,
    )
    await Promise.all([counted, ...lists.map((list) => list.load())])
    firstPages = undefined
  }
  onReloadPages(loadAll)

  /** Loads a list and the counts again. Until something has loaded, all three lists. */
  async function reload(tab: ListTab) {
    if (lists.every(({ failure, items }) => failure && !items.length)) return loadAll()
    await Promise.all([lists[tab].load(), refreshNotificationUnreadCount()])
  }

  /** After unread messages were read or removed. */
  function lowerCount(tab: ListTab, by: number) {
    const { count } = inbox[tab]
    const unread = store.CountUnread[count] ?? 0
    if (by && unread > maxCount) void refreshNotificationUnreadCount()
    else store.setCountUnread({ ...store.CountUnread, [count]: Math.max(unread - by, 0) })
  }

  function markRead(tab: ListTab, isMeant: (id: Id) => boolean) {
    const list = lists[tab]
    list.items = list.items.map((row) => (row.HasRead || !isMeant(row.Id) ? row : { ...row, HasRead: true }))
  }

  return { lists, loadAll, reload, lowerCount, markRead }
}

export type Inbox = ReturnType<typeof useInbox>
