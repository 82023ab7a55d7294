/*
 * Keeps the message lists and their unread counts in step with the host. One visit request brings
 * the first page of each list together with the counts, while further pages and single re-reads
 * use the list's own request. `loadAll` shares its visit with the lists through `firstPages`, so
 * it has to set that before it starts them. `markRead` and `drop` change the rows on the screen at
 * once, then ask for the counts again and replace any answer still under way.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { notificationBoxVisit, type NotificationBoxMessage } from '@/backend/endpoints/notificationBox'
import { listFrom, type Id } from '@/backend/http'
import { newestCounts, refreshNotificationUnreadCount } from '@/backend/live/messageUnread'
import { useAppStore } from '@/backend/store/appStore'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { listKinds, listTabs, type ListTab } from './inbox'

export const pageSize = 10

async function visit() {
  const pages = (await notificationBoxVisit()).Data
  // An answer without lists has to fail here, or it would pass for an empty message box.
  if (pages?.Notices === undefined) throw new Error('No message box')
  return pages
}

/** The three lists of messages with their unread counts. */
export function useInbox() {
  const store = useAppStore()
  let firstPages: ReturnType<typeof visit> | undefined

  function useList({ rows, loadPage }: (typeof listKinds)[ListTab]) {
    const read = async (before?: string) => {
      // Only a first page can come from the visit. With a `before` time, or with no visit under
      // way, the list asks for itself.
      if (firstPages && before === undefined) return (await firstPages)[rows]
      void $firebaseLogEvent('notification_box', '載入更多')
      return listFrom(await loadPage({ BeforeDateTime: before ?? '' }))
    }
    return usePagedLoad<NotificationBoxMessage, string>(
      async (before) => {
        const items = listOf(await read(before))
        // The next page starts at the time of the last row. Ten rows may have more behind them;
        // nine are the end, so `next` is null.
        return { items, next: items.length < pageSize ? null : items.at(-1)?.PushingTime }
      },
      { id: ({ Id }) => Id, immediate: false, key: () => store.loginStatus, reloads: false },
    )
  }
  const lists = Object.fromEntries(listTabs.map((tab) => [tab, useList(listKinds[tab])])) as Record<
    ListTab,
    ReturnType<typeof useList>
  >
  const allLists = Object.values(lists)

  /** Fills all three lists with one request; on a refresh, they keep their lengths. */
  async function loadAll(how: 'load' | 'refresh' = 'load') {
    const showCounts = newestCounts()
    const pages = (firstPages = visit())
    // Clears only its own visit, since a later `loadAll` may have put a newer one in its place.
    const forget = () => {
      if (firstPages === pages) firstPages = undefined
    }
    // As the handler of a failure, `forget` lets a list's next try send its own request instead of
    // awaiting the failed visit again. It also keeps `counted` from rejecting.
    const counted = pages.then(({ UnreadCount }) => UnreadCount && showCounts(UnreadCount), forget)
    await Promise.all([counted, ...allLists.map((list) => list[how]())])
    forget()
  }

  /** Reads a list, in its length, and the counts again. Until something has loaded, all three lists. */
  async function reload(tab: ListTab, how: 'load' | 'reload' = 'reload') {
    if (allLists.every(({ failure, items }) => failure && !items.length)) return loadAll()
    await Promise.all([lists[tab][how](), refreshNotificationUnreadCount()])
  }

  /** Shows what the host has just done. What was asked for before that is asked for again. */
  function change(tab: ListTab, rows: NotificationBoxMessage[]) {
    const list = lists[tab]
    // An answer still under way may date from before the change and would bring the old rows back.
    const isOutdated = firstPages !== undefined || list.waiting || list.waitingMore
    list.items = rows
    void refreshNotificationUnreadCount()
    // During a visit all lists wait for the same outdated answer, so all are refreshed; otherwise
    // this one is enough.
    if (isOutdated) void (firstPages ? loadAll('refresh') : list.reload())
  }

  const markRead = (tab: ListTab, isMeant: (id: Id) => boolean) =>
    change(
      tab,
      lists[tab].items.map((row) => (row.HasRead || !isMeant(row.Id) ? row : { ...row, HasRead: true })),
    )

  const drop = (tab: ListTab, ids: Id[]) =>
    change(
      tab,
      lists[tab].items.filter(({ Id }) => !ids.includes(Id)),
    )

  return { lists, allLists, loadAll, reload, markRead, drop }
}

export type Inbox = ReturnType<typeof useInbox>
