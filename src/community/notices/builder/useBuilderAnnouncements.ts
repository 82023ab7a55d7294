/*
 * Holds what the announcement list of one builder works with: title, type tabs, selected tab,
 * unread flag and a revision counter. Each entry takes the title from the store, checks for unread
 * announcements and loads the tabs if only the first is there. `readAll` marks everything as read
 * on the host and then raises `revision`, which tells the tabs to load their rows again.
 */
import { ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { recordsOf } from '@/base/data'
import { ConstructionNoticeType } from '@/backend/endpoints/construction'
import {
  userGetActionByCom,
  userGetConstructionAnnouncementTypeByUser,
  userInsertAnnouncementReadByAll,
} from '@/backend/endpoints/constructionArea'
import { listFrom, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { useAction } from '@/shell/page/useAction'
import { useLatestRequest, useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useNoticeStore } from '../noticeStore'
import { useReadMarks } from '../parts/useReadMarks'
import { t } from './texts'

/** The builder's own name for its announcements, from its area or else from its icons on the home page. */
function boardName(comId: string) {
  const { constructionList, cooperationIcons } = useAppStore()
  const { Announcement } = ConstructionNoticeType
  // The home page icons serve only while the builder list is empty. Once it is filled, a community
  // that is not in it gives undefined, and the caller keeps the title it has.
  if (!constructionList.length) return cooperationIcons.find(({ ActionId }) => ActionId === Announcement)?.IconName
  // Compared as text, here and in `checkAllRead`, because `comId` is a string and a numeric
  // `com_id` would never equal it.
  const features = recordsOf(constructionList.find(({ com_id }) => String(com_id) === comId)?.action_list)
  return features.find(({ construction_action_id }) => construction_action_id === Announcement)?.action_name
}

/**
 * A function rather than a constant, so that the label is translated when the tabs are built and
 * not on import.
 */
const firstTab = () => ({ id: '', label: t('ConstructionAnnouncementList.All') })

async function readTabs(com_id: string) {
  // Types with a falsy status get no tab.
  const types = listFrom(await userGetConstructionAnnouncementTypeByUser({ com_id })).filter(({ status }) => status)
  return [firstTab(), ...types.map((type) => ({ id: String(type.announcement_type_id), label: type.type_name }))]
}

export type BuilderBoard = ReturnType<typeof useBuilderAnnouncements>

export function useBuilderAnnouncements(comId: string) {
  const store = useAppStore()
  const page = usePageNavigation()
  const title = ref(t('ConstructionAnnouncementList.Title'))
  const currentTab = ref('')
  const hasUnread = ref(false)
  /** Changes when every tab has to load its rows again. */
  const revision = ref(0)

  /** All announcements show before their types are known. */
  const tabs = useLoad(() => readTabs(comId), [firstTab()], { immediate: false, onError: leaveIfOffline })

  function leaveIfOffline() {
    // Acts only while offline. When the load fails online, the page stays open.
    if (!store.onLineType) page.toastAndBack(t('General.NetworkError'), 500, () => page.open('communityMain'))
  }

  const unreadRequest = useLatestRequest()
  // Entering the page, `readAll` and callers of the returned function can start checks that
  // overlap. They share one `useLatestRequest`, so that an older answer does not replace a newer
  // one.
  const checkAllRead = () =>
    unreadRequest.send(
      async () => listFrom(await userGetActionByCom()),
      (entries) => {
        store.constructionList = entries // keeps the badge in the builder area current
        const entry = entries.find(({ com_id }) => String(com_id) === comId)
        // If the community is missing from the answer, the flag keeps its last value.
        if (entry) hasUnread.value = !!entry.announcement_new_count
      },
    )

  usePageEvents({
    pageBeforeIn() {
      title.value = boardName(comId) || title.value
      void $firebaseSetCurrentScreen('announcement')
      useNoticeStore().annData.comId = comId
      void checkAllRead()
      // Fewer than two tabs means that no types are known, so each entry asks again until there
      // are some. This includes a builder that has none.
      if (tabs.data.value.length < 2) void tabs.load()
    },
  })

  const { run: readAll } = useAction(
    async () => {
      try {
        await userInsertAnnouncementReadByAll({ com_id: comId })
        hasUnread.value = false
      } finally {
        // Runs after a failure too, since the host may have marked the announcements although the
        // answer got lost. The error still goes on to `useAction`.
        revision.value++
        void checkAllRead()
      }
    },
    { spinner: true },
  )

  function goDetail(id: Id) {
    // Returns before logging, so that the event counts only details that are really opened.
    if (page.backIfOffline()) return
    void $firebaseLogEvent('announcementDetail', `announcementDetail_${id}`)
    page.open('constructionAnnouncementDetail', { id, com_id: comId })
  }

  return {
    comId,
    title,
    tabs,
    currentTab,
    hasUnread,
    revision,
    wasRead: useReadMarks(),
    checkAllRead,
    readAll,
    goDetail,
  }
}
