/*
 * Turns the rows chosen in the message box's edit mode into requests that mark them as read or
 * remove them. The selection is held here and measured against the list of the current tab. A
 * confirmed action sends the ids of the selected rows or, once the whole list is chosen, lets
 * `meantByAll` decide between ids and the host's own "all". After the request the shown lists are
 * brought in line, the event is logged and edit mode closes.
 */
import { computed, ref, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { notificationBoxBulkReadNotification, type NotificationBoxMessage } from '@/backend/endpoints/notificationBox'
import { listFrom, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { listKinds, type ListTab } from './inbox'
import { isSelected, nothingSelected, toggleAll, toggleRow } from './messageSelection'
import { t } from './texts'
import { pageSize, type Inbox } from './useInbox'

/** Marks messages of one list as read or removes them: the selected ones, or the whole list. */
export function useMessageEdit(
  { lists, reload, markRead, drop }: Inbox,
  { tab, opened }: { tab: Readonly<Ref<ListTab>>; opened: Ref<boolean> },
) {
  const store = useAppStore()
  const selection = ref(nothingSelected)
  const list = computed(() => lists[tab.value])
  const isChosen = (row: NotificationBoxMessage) => isSelected(selection.value, row)
  const selected = computed(() => list.value.items.filter(isChosen))
  // Rows that are read already are left out of the request: of three selected rows with one read,
  // two ids are sent.
  const readable = computed(() => selected.value.filter(({ HasRead }) => !HasRead))
  const isWholeList = computed(() => selection.value.kind === 'all')
  const unreadCount = computed(() => store.CountUnread[listKinds[tab.value].count] ?? 0)
  // With the whole list chosen, unread messages may lie beyond the loaded rows, so the store's
  // count decides instead of the rows.
  const canRead = computed(() => (isWholeList.value ? unreadCount.value > 0 : readable.value.length > 0))

  const toggle = (id: Id) => (selection.value = toggleRow(selection.value, id, list.value.items))
  const selectAll = () => (selection.value = toggleAll(selection.value, list.value.items))

  const log = (label: string) => void $firebaseLogEvent('notification_box', label)
  const idsOf = (rows: { Id: Id }[]) => ({ NotificationIds: rows.map(({ Id }) => Id) })

  /**
   * The host's "all" includes a message that has come since all were chosen. Then this resolves to those that are meant,
   * rows not yet loaded included, and otherwise to nothing.
   */
  async function meantByAll() {
    const rows: NotificationBoxMessage[] = []
    let before: string | undefined = ''
    while (before !== undefined) {
      const page: NotificationBoxMessage[] = listFrom(await listKinds[tab.value].loadPage({ BeforeDateTime: before }))
      // If the newest page holds nothing unchosen, no message has come since, and the host's "all"
      // is exact. An empty first page passes as well.
      if (!before && page.every(isChosen)) return undefined
      rows.push(...page)
      const last = page.at(-1)?.PushingTime
      // A short page is the last one. A full page that ends at the time it was asked with would be
      // loaded again and again, so it ends the loop too.
      before = page.length < pageSize || last === before ? undefined : last
    }
    return idsOf(rows.filter(isChosen))
  }

  const busy = ref(false)
  const { run: read } = useAction(
    async () => {
      if (isWholeList.value) {
        const meant = await meantByAll()
        await (meant ? notificationBoxBulkReadNotification(meant) : listKinds[tab.value].readAll())
        markRead(tab.value, (id) => !meant || meant.NotificationIds.includes(id))
        log('全選已讀')
      } else {
        // The ids are fixed before the request, so the rows marked afterwards are those that were
        // sent, even if the selection changes meanwhile.
        const { NotificationIds } = idsOf(readable.value)
        await notificationBoxBulkReadNotification({ NotificationIds })
        markRead(tab.value, (id) => NotificationIds.includes(id))
        log('部分已讀')
      }
      // Reached only when the request has succeeded; a failure leaves edit mode open with its
      // selection.
      opened.value = false
    },
    { spinner: true, busy },
  )
  const { run: remove } = useAction(
    async () => {
      if (isWholeList.value) {
        const meant = await meantByAll()
        await (meant ? listKinds[tab.value].remove(meant) : listKinds[tab.value].removeAll())
        // This also clears rows that were not meant; bringing those back is left to `reload`,
        // which isn't waited for.
        list.value.items = []
        void reload(tab.value)
        log('全選刪除')
      } else {
        const { NotificationIds } = idsOf(selected.value)
        await listKinds[tab.value].remove({ NotificationIds })
        drop(tab.value, NotificationIds)
        log('部分刪除')
      }
      opened.value = false
    },
    { spinner: true, busy },
  )

  async function askFirst(question: string, confirmButton: string, act: () => unknown) {
    if (!store.onLineType) return $disconnectionShowToast()
    // The comparison needs `deleteMessage` to pass `remove` itself; wrapped in another function,
    // it would no longer count as destructive.
    if (await $confirm({ confirmText: question, confirmButton, isDestructive: act === remove })) await act()
  }
  const isNotice = computed(() => tab.value === 'notices')
  const readMessage = () =>
    askFirst(
      t(isNotice.value ? 'MessageBoxEdit.ReadNoticeConfirm' : 'MessageBoxEdit.ReadNewsConfirm'),
      t('MessageBoxEdit.Read'),
      read,
    )
  const deleteMessage = () =>
    askFirst(
      t(isNotice.value ? 'MessageBoxEdit.DeleteNoticeConfirm' : 'MessageBoxEdit.DeleteNewsConfirm'),
      t('MessageBoxEdit.Delete'),
      remove,
    )

  async function close() {
    const leave = () => (opened.value = false)
    if (!selected.value.length) return leave()
    const question = { confirmText: t('MessageBoxEdit.LeaveConfirm'), confirmButton: t('MessageBoxEdit.Leave') }
    if (await $confirm(question)) leave()
  }
  // Neither the actions nor `close` clear the selection, so that is up to whoever uses this.
  const reset = () => (selection.value = nothingSelected)

  return {
    ...{ list, selection, selected, isNotice, isChosen, toggle, selectAll },
    ...{ canRead, readMessage, deleteMessage, close, reset },
  }
}
