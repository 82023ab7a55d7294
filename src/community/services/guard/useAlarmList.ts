import { computed, reactive, ref, watch } from 'vue'
import type { Id } from '@/backend/http'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { onPushAbout } from '@/navigation/push/pushedChanges'
import { $alert } from '@/shell/dialogs/dialogs'
import { onReturn } from '@/shell/page/onReturn'
import { useAction } from '@/shell/page/useAction'
import { doubts, useLoad } from '@/shell/page/useLoad'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { replaceParams } from '@/shell/router/views'
import { findHousehold, type PhoneHousehold } from '../../households/phoneHouseholds'
import {
  announcedAlarm,
  countOpenAlarms,
  mayHideAlarm,
  openFirst,
  readAlarmHouseholds,
  readAlarms,
  warningStatus,
} from './alarms'
import { closeAlarms } from './closeAlarms'
import { readGuardMode } from './modes'
import { t } from './texts'

export function useAlarmList(firstTabletId?: Id) {
  const store = useAppStore()
  const openAlarms = useOpenAlarms()
  const page = usePageNavigation()
  const selectedId = ref(firstTabletId)

  const households = reactive(useLoad(() => readAlarmHouseholds(firstTabletId), [], { immediate: false }))
  const selected = computed(() => findHousehold(households.data, selectedId.value) ?? households.data[0])
  const options = { immediate: false, reloads: false, key: () => selected.value?.tabletId }

  const openAlarmsOf = (isWanted: (tabletId: string) => boolean) =>
    openAlarms.list.filter(({ tabletId }) => tabletId && isWanted(String(tabletId)))
  const isSelected = (tabletId: string) => tabletId === String(selected.value?.tabletId)

  /** At most: the host counts the alarms of all households together, and some are known to be of others. */
  async function countOpenHere() {
    const count = await countOpenAlarms()
    if (!count) return 0
    await openAlarms.read()
    return openAlarms.outdatedSince ? count : count - openAlarmsOf((tabletId) => !isSelected(tabletId)).length
  }

  const mode = reactive(
    useLoad(async () => (selected.value?.isGuardEnabled ? readGuardMode(selected.value) : null), null, {
      ...options,
      onError: () => store.onLineType && page.whenSettled(() => $alert({ alertTitle: t('Guard.ErrorAlertTitle') })),
    }),
  )
  const alarms = usePagedLoad(
    async (MaxId?: Id) => (selected.value ? readAlarms(selected.value.tabletId, MaxId) : { items: [], next: null }),
    { ...options, id: ({ Id }) => Id },
  )
  const openCount = reactive(useLoad(countOpenHere, 0, options))

  const mayHaveMore = computed(
    () => alarms.hasMore && (openCount.failure !== null || mayHideAlarm(alarms.items, openCount.data)),
  )
  // An open alarm can be older than a whole page of closed ones.
  watch(
    () => [alarms.items, openCount.waiting],
    () => openCount.waiting || (mayHaveMore.value && alarms.loadMore()),
  )

  /** What the home page tells of this household: the list may be slow, or can't be read. */
  const announced = computed(() => warningStatus(openAlarmsOf(isSelected).map(announcedAlarm)))
  /** A push can be faster than the list, which also has the closed alarms. */
  const awaited = computed(() =>
    openAlarms.unlisted
      .filter(
        ({ tabletId, id }) => isSelected(String(tabletId)) && !alarms.items.some(({ Id }) => String(Id) === String(id)),
      )
      .map(announcedAlarm),
  )

  /** Undefined until it is known. Only a newer answer ends an alarm that is shown. */
  const status = computed(() => {
    const listed = warningStatus(alarms.items)
    if (listed !== 'safe') return listed
    const isUnreadable = alarms.failure || (mayHaveMore.value && alarms.failureMore)
    if (!isUnreadable && !alarms.waiting && !openCount.waiting && !mayHaveMore.value)
      return warningStatus(awaited.value)
    if (announced.value !== 'safe') return announced.value
    return isUnreadable ? 'unknown' : undefined
  })

  async function readAgain(how: 'load' | 'reload') {
    if (!selected.value) await households[how]()
    if (selected.value) await Promise.all([mode[how](), alarms.load(), openCount.load()])
  }
  const reload = () => readAgain('load')

  const { isInFront, view } = usePageEvents({ pageBeforeIn: reload })
  // The address tells whose alarms the user sees.
  watch([selected, isInFront], ([household]) => {
    if (household && isInFront.value) replaceParams(view.value, {}, { tabletId: household.tabletId })
  })

  /** Also under a screen that covers the page, since no page event tells when that closes. */
  const follow = () => readAgain(isInFront.value ? 'load' : 'reload')
  onPushAbout(['BA-alert'], ({ TabletId }) => TabletId === String(selected.value?.tabletId) && follow())
  watch(doubts, () => readAgain('reload'))
  onReturn(follow)
  watch(
    () => openAlarms.readAt,
    () => awaited.value.length && !openCount.waiting && follow(), // which reads the open alarms, too
  )
  // Somebody else may close what is shown.
  watch(
    () =>
      openAlarmsOf(isSelected)
        .map(({ key }) => key)
        .join(),
    () => openCount.waiting || follow(),
  )

  const goToGuard = ({ tabletId, comId }: PhoneHousehold) => page.open('guard', {}, { query: { tabletId, comId } })

  const shown = computed(() => [...awaited.value, ...openFirst(alarms.items)])
  const { run: closeAllAlarm } = useAction(
    (household: PhoneHousehold) => closeAlarms(household, alarms.items.length ? shown.value : []), // without the list, all others would be new
  )

  return {
    households,
    selected,
    selectedId,
    mode,
    status,
    alarms: computed(() => ({ ...alarms, items: shown.value })),
    reload,
    goToGuard,
    closeAllAlarm,
  }
}
