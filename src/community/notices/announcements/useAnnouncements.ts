/*
 * Holds what the tabs of the announcement board share: the community, the current tab, the tab
 * list, the official banner and the unread flag. The requests read communityId when they run, so
 * it has to be set before enter or a load is called. While only the first tab is known, enter
 * loads the tab list and the banner; rows come page by page through readPageOf. Marking everything
 * as read raises revision, the signal to load the rows again.
 */
import { ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import {
  announcementCommunityList,
  announcementOfficialBanner,
  announcementOfficialList,
  announcementReadAll,
  customTypeList,
  type Announcement,
} from '@/backend/endpoints/announcements'
import { communityServiceCommunityBadge } from '@/backend/endpoints/communities'
import { dataOf } from '@/backend/http'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { byOffset } from '@/shell/page/usePagedLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useNoticeStore } from '../noticeStore'
import { useReadMarks } from '../parts/useReadMarks'
import { t } from './texts'

export const allTab = ''
export const officialTab = 'official'

const firstTab = () => ({ id: allTab, label: t('AnnouncementList.All') })
const lastTab = () => ({ id: officialTab, label: t('AnnouncementList.Official') })

/**
 * The custom types stand between the two fixed tabs, so 2 types give 4 tabs. Even without types
 * the result has 2, which is why a length below 2 elsewhere means that the list hasn't been
 * loaded.
 */
async function readTabs(ComId: string) {
  const types = listOf((await customTypeList({ ComId, CustomType: 'AnnouncementType' })).Data?.List)
  return [firstTab(), ...types.map(({ Id, Name }) => ({ id: String(Id), label: Name })), lastTab()]
}

async function readHasUnread(communityId: string) {
  const query = { code: $getLocalStorageControl('code'), CommunityServiceTypeName: 'announcement' }
  const { Badges } = dataOf(await communityServiceCommunityBadge(query))
  // The id is turned into a string because communityId is one, and a strict comparison with a
  // number would fail.
  return listOf(Badges).some(({ ComId, Count }) => String(ComId) === communityId && Count > 0)
}

export type AnnouncementBoard = ReturnType<typeof useAnnouncements>

export function useAnnouncements() {
  const page = usePageNavigation()
  const wasRead = useReadMarks()
  const communityId = ref('')
  const currentTab = ref(allTab)
  /** Changes when every tab has to load its rows again. */
  const revision = ref(0)

  /** All announcements show before their types are known. */
  const tabs = useLoad(() => readTabs(communityId.value), [firstTab()], {
    immediate: false,
    onError: () => page.backIfOffline(),
  })
  const { data: hasUnread, load: loadBadge } = useLoad(() => readHasUnread(communityId.value), false, {
    immediate: false,
  })
  const { data: banner, load: readBanner } = useLoad(
    async () => (await announcementOfficialBanner({ ComId: communityId.value })).Data,
    null,
    { immediate: false, key: () => revision.value },
  )
  // The latest banner reading, kept so that the first tab's rows can wait for it. It starts out
  // resolved, so rows requested before any banner reading aren't held up.
  let bannerRead = Promise.resolve()
  const loadBanner = () => (bannerRead = readBanner())
  // This runs only on a change of tab. The first tab is current from the start, so its first
  // banner comes from loadTabs.
  watch(currentTab, (tab) => tab === allTab && loadBanner())

  function enter() {
    void $firebaseSetCurrentScreen('announcement')
    useNoticeStore().annData.comId = communityId.value
    void loadBadge()
    if (tabs.data.value.length < 2) void loadTabs()
  }

  const loadTabs = () => Promise.all([tabs.load(), loadBanner()])

  const readPageOf = (tab: string) =>
    byOffset(10, async (Offset, MaxCount) => {
      const query = { ComId: communityId.value, Offset, MaxCount }
      // The official tab has its own endpoint and takes no type. The other tabs share one endpoint
      // and differ in Types alone.
      const answer = await (tab === officialTab
        ? announcementOfficialList(query)
        : announcementCommunityList({ ...query, Types: tab || undefined }))
      if (tab === allTab) await bannerRead // it stands above, and would push the rows down
      return listOf(answer.Data?.Announcements)
    })

  const { run: readAll } = useAction(
    async () => {
      try {
        await announcementReadAll({ ComId: communityId.value })
      } finally {
        // Runs after a failed request too, so the rows and the badge are read again whatever
        // became of it.
        revision.value++
        void loadBadge()
      }
    },
    { spinner: true },
  )

  /** `officialPlace` names, for analytics, where an official announcement was tapped. */
  function open({ Id, Title }: Announcement, officialPlace?: '全部' | '官方分類') {
    if (officialPlace) void $firebaseLogEvent('官方公告', `${officialPlace}-${Title}`)
    void $firebaseLogEvent('announcementDetail', `announcementDetail_${Id}`)
    page.open('announcementDetail', { id: Id, comId: communityId.value })
  }

  function goOfficialTab() {
    void $firebaseLogEvent('官方公告', '查看更多官方公告')
    // Before the types are known the list holds no official tab to switch to, so it is set to the
    // two fixed tabs first.
    if (tabs.data.value.length < 2) tabs.data.value = [firstTab(), lastTab()]
    currentTab.value = officialTab
  }

  // An announcement without an InsDate doesn't count as unread. A row loaded earlier may still say
  // unread, so wasRead is asked as well.
  const isUnread = ({ Id, AlreadyRead, InsDate }: Announcement) => !AlreadyRead && !!InsDate && !wasRead(Id)

  return {
    communityId,
    currentTab,
    revision,
    tabs,
    hasUnread,
    banner,
    enter,
    loadTabs,
    loadBadge,
    loadBanner,
    readPageOf,
    readAll,
    open,
    goOfficialTab,
    isUnread,
  }
}
