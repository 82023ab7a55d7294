import { computed, reactive, ref, watch } from 'vue'
import { listOf } from '@/base/data'
import { baAlertCommunityEvent, baAlertCommunityEventBadge, type BAAlertEvent } from '@/backend/endpoints/alerts'
import { dataOf, type Id } from '@/backend/http'
import type { OpenAlarm } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { onPushAbout } from '@/navigation/push/pushedChanges'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { onReturn } from '@/shell/page/onReturn'
import { useLoad } from '@/shell/page/useLoad'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { replaceParams } from '@/shell/router/views'
import { t } from './texts'

const MaxCount = 10
const levelsByTab = { BATab1: [1, 2], BATab2: [3], BATab3: [4] }
type TabId = keyof typeof levelsByTab
const tabIds = Object.keys(levelsByTab) as TabId[]
const tabOfLevel = (level?: string) => tabIds.find((id) => levelsByTab[id].includes(Number(level)))

/** What a push has said about an alarm, for the list until the host has it. */
const announcedEvent = ({ id = '', what = '', level, time }: OpenAlarm): BAAlertEvent => ({
  Id: id,
  TagMean: what,
  TagLevel: level || 4,
  AssetPosition: '',
  AssetName: '-',
  StageType: 0,
  CreatedTime: time,
})

/** One tab's events. It reloads only when it is shown, and only if it is outdated. */
function useTab(comId: string, Level: number[]) {
  /** The filter that the rows were requested with. */
  let stage: number | undefined
  let state: 'new' | 'current' | 'outdated' = 'new'

  const list = usePagedLoad<BAAlertEvent, Id>(
    async (MaxId = '') => {
      const Stage = stage === undefined ? undefined : [stage]
      const { EventList, LastId } = dataOf(await baAlertCommunityEvent(comId, { Level, MaxCount, MaxId, Stage }))
      const items = listOf(EventList)
      return { items, next: items.length < MaxCount ? null : LastId }
    },
    { immediate: false, reloads: false, id: ({ Id }) => Id, key: () => stage },
  )

  function reload(wanted?: number) {
    stage = wanted
    state = 'current'
    return list.load()
  }

  function show(wanted?: number) {
    const isOutdated = state === 'outdated' || stage !== wanted || list.failure
    // Offline, outdated rows are better than none, but an outdated "no alerts" must not stay.
    const keepsRows = !useAppStore().onLineType && list.items.length > 0
    if (state === 'new' || (isOutdated && !keepsRows)) void reload(wanted)
  }

  const markOutdated = () => state === 'current' && (state = 'outdated')

  return { list, reload, show, markOutdated }
}

export function useAlertList(comId: string, tagLevel?: string) {
  const store = useAppStore()
  const tab = ref(tabOfLevel(tagLevel) ?? 'BATab1')
  const filter = ref<number | 'all'>()
  const stage = computed(() => (filter.value === 'all' ? undefined : filter.value))
  const panes = {
    BATab1: useTab(comId, levelsByTab.BATab1),
    BATab2: useTab(comId, levelsByTab.BATab2),
    BATab3: useTab(comId, levelsByTab.BATab3),
  }
  const badges = reactive(
    useLoad(async () => dataOf(await baAlertCommunityEventBadge(comId)).LevelBadge, null, { immediate: false }),
  )

  const openAlarms = useOpenAlarms()
  const awaited = computed(() =>
    openAlarms.unlisted.filter((alarm) => !alarm.tabletId && alarm.comId === comId).map(announcedEvent),
  )

  /** A tab's events, with those that a push was faster to tell of. */
  function listIn(id: TabId) {
    const { list } = panes[id]
    const missing = awaited.value.filter(
      ({ Id, TagLevel }) =>
        levelsByTab[id].includes(TagLevel) &&
        !stage.value &&
        !list.items.some((event) => String(event.Id) === String(Id)),
    )
    return missing.length ? { ...list, items: [...missing, ...list.items] } : list
  }

  const tabs = computed(() =>
    tabIds.map((id) => ({
      id,
      label: t(`BAAlert.${id}`),
      count: levelsByTab[id].reduce((sum, level) => sum + (badges.data?.[level - 1]?.Count ?? 0), 0),
    })),
  )

  const showTab = () => panes[tab.value].show(stage.value)
  const refreshData = () => Promise.all([panes[tab.value].reload(stage.value), badges.load()])

  /** The tabs' rows are read when they are shown. */
  function reloadTabs(ids = tabIds) {
    for (const id of ids) panes[id].markOutdated()
    showTab()
    void badges.load()
  }

  const { isInFront, view } = usePageEvents({
    pageBeforeIn() {
      showTab()
      void badges.load()
    },
  })
  // The address tells which alarms the user sees.
  watch([tab, isInFront], () => {
    if (isInFront.value) replaceParams(view.value, { comId }, { tagLevel: levelsByTab[tab.value][0] })
  })
  onReturn(() => reloadTabs())
  watch([tab, stage, () => store.onLineType], showTab)
  watch(stage, () => store.onLineType || $disconnectionShowToast())
  onPushAbout(['BA-alert'], ({ TagLevel }) => {
    const concerned = tabOfLevel(TagLevel)
    reloadTabs(concerned && [concerned])
  })

  // Also once more when the host knows them all.
  watch(
    () => [openAlarms.readAt, awaited.value.length],
    ([readAt, count], [readBefore, countBefore]) => readAt !== readBefore && (count || countBefore) && reloadTabs(),
  )

  return { tab, tabs, listIn, filter, refreshData }
}
