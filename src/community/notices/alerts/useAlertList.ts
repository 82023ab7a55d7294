import { computed, reactive, ref, watch } from 'vue'
import { listOf } from '@/base/data'
import { baAlertCommunityEvent, baAlertCommunityEventBadge, type BAAlertEvent } from '@/backend/endpoints/alerts'
import { dataOf, type Id } from '@/backend/http'
import type { OpenAlarm } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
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
const announcedEvent = ({ id = '', where = '', what = '', level, time, stage = 0 }: OpenAlarm): BAAlertEvent => ({
  Id: id,
  TagMean: what,
  TagLevel: level || 4,
  AssetPosition: where,
  AssetName: '-',
  StageType: stage,
  CreatedTime: time,
})

export function useAlertList(comId: string, tagLevel?: string) {
  const store = useAppStore()
  const tab = ref(tabOfLevel(tagLevel) ?? 'BATab1')
  const filter = ref<number | 'all'>()
  const stage = computed(() => (filter.value === 'all' ? undefined : filter.value))
  watch(stage, () => store.onLineType || $disconnectionShowToast())

  /** A tab loads when it is first shown. */
  const listOfTab = (id: TabId) =>
    usePagedLoad<BAAlertEvent, Id>(
      async (MaxId = '') => {
        const query = {
          Level: levelsByTab[id],
          MaxCount,
          MaxId,
          Stage: stage.value === undefined ? undefined : [stage.value],
        }
        const { EventList, LastId } = dataOf(await baAlertCommunityEvent(comId, query))
        const items = listOf(EventList)
        return { items, next: items.length < MaxCount ? null : LastId }
      },
      { immediate: id === tab.value, id: ({ Id }) => Id, key: () => stage.value },
    )
  const lists = { BATab1: listOfTab('BATab1'), BATab2: listOfTab('BATab2'), BATab3: listOfTab('BATab3') }
  watch(tab, (id) => lists[id].waiting && lists[id].load())

  const badges = reactive(useLoad(async () => dataOf(await baAlertCommunityEventBadge(comId)).LevelBadge, null))
  const refreshData = () => Promise.all([lists[tab.value].load(), badges.load()])

  const openAlarms = useOpenAlarms()
  watch(
    () => openAlarms.readAt,
    () => {
      for (const each of [badges, ...Object.values(lists)]) each.isOutdated = true
    },
  )
  // Whoever opens a tab sees its alarms. One that comes in later may lie out of sight, and has a notice.
  const isInTab = ({ tabletId, id }: OpenAlarm) =>
    !tabletId && lists[tab.value].items.some(({ Id }) => String(Id) === String(id))
  const isTabShown = () => !lists[tab.value].waiting && !lists[tab.value].failure && tab.value
  watch(isTabShown, (isShown) => isShown && !isCovered() && openAlarms.acknowledge(isInTab))

  /** What the list doesn't have yet, or all that the phone knows of while it can't be read. */
  const awaited = computed(() =>
    (lists[tab.value].failure ? openAlarms.all : openAlarms.unlisted)
      .filter((alarm) => !alarm.tabletId && alarm.comId === comId)
      .map(announcedEvent),
  )

  /** A tab's events, with those that a push was faster to tell of. */
  function listIn(id: TabId) {
    const list = lists[id]
    const missing = awaited.value.filter(
      ({ Id, TagLevel, StageType }) =>
        levelsByTab[id].includes(TagLevel) &&
        [undefined, StageType].includes(stage.value) &&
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

  // The address tells which alarms the user sees.
  const { isInFront, isCovered, view } = usePageEvents()
  watch([tab, isInFront], () => {
    if (isInFront.value) replaceParams(view.value, { comId }, { tagLevel: levelsByTab[tab.value][0] })
  })

  return { tab, tabs, listIn, filter, refreshData }
}
