/*
 * Drives the message box page: its tabs with their counts, the opening of messages and the choice
 * of a list to edit. On entry, `enter` picks between a first load, a re-read of the list in view
 * and a refresh of the counts alone. The first load also picks the starting tab, unless the route
 * gave one. The rows live in `useInbox` and the counts in the app store, and `useNewMessages` gets
 * callbacks to switch tabs and reload.
 */
import { computed, ref, useTemplateRef } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { notificationBoxReadNotification, type NotificationBoxMessage } from '@/backend/endpoints/notificationBox'
import { fetchChatUnread } from '@/backend/live/chatUnread'
import { refreshNotificationUnreadCount } from '@/backend/live/messageUnread'
import { useAppStore } from '@/backend/store/appStore'
import { chooseAction } from '@/device/dialogs/pickers'
import { succeeded } from '@/device/platform'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { oneTap, useAction } from '@/shell/page/useAction'
import { usePageEvents } from '@/shell/page/usePageEvents'
import type { Tab } from '@/ui/layout/tabs'
import { firstTab, listKinds, listTabs, type BoxTab, type ListTab } from './inbox'
import { openMessage } from './openMessage'
import { t } from './texts'
import { useInbox } from './useInbox'
import { useNewMessages } from './useNewMessages'

export function useMessageBox(routeTab?: string) {
  const store = useAppStore()
  const inbox = useInbox()
  // Any route tab other than `chat` starts on the notices.
  const tab = ref<BoxTab>(routeTab === 'chat' ? 'chat' : 'notices')
  /** The tabs wait for the first answer, which decides what shows first. */
  const isReady = ref(tab.value === 'chat')
  const editedTab = ref<ListTab>('notices')
  const popupOpened = ref(false)

  // `enter` uses `scrollTop`, which is declared just below, so it must not run before that line
  // has.
  const { isInFront } = usePageEvents({ pageBeforeIn: enter })
  const { scrollTop, ...newMessages } = useNewMessages({
    content: useTemplateRef<HTMLElement>('content'),
    tab,
    isEditing: popupOpened,
    isInFront,
    changeTab,
    reload: inbox.reload,
    reloadAll: () => Promise.all([inbox.loadAll('refresh'), fetchChatUnread()]),
  })

  const labelOf = (id: ListTab) => t(listKinds[id].label)
  const tabs = computed((): Tab<BoxTab>[] => [
    ...listTabs.map((id) => ({ id, label: labelOf(id), count: store.CountUnread[listKinds[id].count] })),
    { id: 'chat', label: t('MessageBox.Tab4'), count: store.chatUnreadCount },
  ])
  const canEdit = computed(() => inbox.allLists.some(({ items }) => items.length > 0))

  async function loadFirst() {
    await inbox.loadAll()
    // The chat tab is ready from the start, and the user may have moved on from it meanwhile, so
    // the tab stays as it is.
    if (isReady.value) return
    // `firstTab` needs the counts that `loadAll` has put in the store. The tab changes before
    // `isReady` is set, so the notices don't show up first by mistake.
    if (!routeTab) changeTab(firstTab(store.CountUnread))
    isReady.value = true
  }

  function enter() {
    void $firebaseSetCurrentScreen('notification_box')
    void fetchChatUnread()
    // Lists that all wait without a row are taken as a sign that nothing has loaded yet.
    if (inbox.allLists.every(({ waiting, items }) => waiting && !items.length)) return loadFirst()
    // A list is read again only near its top. Further down just the counts are renewed, and the
    // rows being read stay put.
    if (tab.value !== 'chat' && scrollTop() < 100) return inbox.reload(tab.value)
    return refreshNotificationUnreadCount()
  }

  function changeTab(next: BoxTab) {
    // Rooms may have been read on the chat tab, so its count is asked for again on leaving.
    if (tab.value === 'chat') void fetchChatUnread()
    tab.value = next
    void $firebaseLogEvent('notification_box', next === 'chat' ? 'Tab_聊聊' : listKinds[next].logLabel)
  }

  /** What can't be marked stays unread, but opens all the same. */
  async function markRead(from: ListTab, { Id, HasRead }: NotificationBoxMessage) {
    // The request is sent for rows already read too, but only an unread row has to change on the
    // screen.
    const isMarked = await succeeded(notificationBoxReadNotification({ NotificationId: Id }))
    if (isMarked && !HasRead) inbox.markRead(from, (id) => id === Id)
  }

  const { run: clickMessage } = useAction((from: ListTab, message: NotificationBoxMessage) => {
    // Not awaited, so a slow host doesn't hold up the opening.
    void markRead(from, message)
    return Promise.resolve(() => void openMessage(message))
  }, oneTap)

  function openEditMode(chosen: ListTab) {
    // Offline there is only a toast, and the popup stays shut.
    if (!store.onLineType) return $disconnectionShowToast()
    void $firebaseLogEvent('notification_box', '編輯')
    // The rows that are loaded already count as the first page.
    if (inbox.lists[chosen].items.length) void $firebaseLogEvent('notification_box', '載入更多')
    editedTab.value = chosen
    popupOpened.value = true
  }

  async function chooseEditWhich() {
    const index = await chooseAction({
      title: t('MessageBox.ChooseEditNotifyTypeTitle'),
      options: listTabs.map(labelOf),
      cancel: t('MessageBox.ChooseEditNotifyTypeCancelButton'),
    })
    // A missing index becomes -1, which finds no tab, so nothing opens.
    const chosen = listTabs[index ?? -1]
    if (chosen) openEditMode(chosen)
  }

  return {
    ...{ inbox, tab, tabs, isReady, canEdit, editedTab, popupOpened },
    ...{ changeTab, clickMessage, chooseEditWhich, newMessages },
  }
}
