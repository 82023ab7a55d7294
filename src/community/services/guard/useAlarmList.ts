/*
 * Loads one household's alarms and guard mode and keeps them current. The households are read
 * first, and the selected one decides what the other two loads ask for. What is shown joins the
 * loaded list with the shared open alarms of this household, and the status is judged from both. A
 * return to the page, a push, a timer or a change among the open alarms leads to another read.
 */
import { computed, reactive, ref, watch } from 'vue'
import type { Id } from '@/backend/http'
import type { OpenAlarm } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { onPushAbout } from '@/navigation/push/pushedChanges'
import { $alert } from '@/shell/dialogs/dialogs'
import { onReturn } from '@/shell/page/onReturn'
import { readEvery } from '@/shell/page/readEvery'
import { useAction } from '@/shell/page/useAction'
import { doubts, useLoad } from '@/shell/page/useLoad'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { replaceParams } from '@/shell/router/views'
import { findHousehold, type PhoneHousehold } from '../../households/phoneHouseholds'
import { announcedAlarm, findAlarm, readAlarmHouseholds, readAlarms, warningStatus, worstFirst } from './alarms'
import { closeAlarms } from './closeAlarms'
import { readGuardMode, timeToReadAgain } from './modes'
import { t } from './texts'

export function useAlarmList(firstTabletId?: Id) {
  const store = useAppStore()
  const openAlarms = useOpenAlarms()
  const page = usePageNavigation()
  const selectedId = ref(firstTabletId)

  const households = reactive(useLoad(() => readAlarmHouseholds(firstTabletId), [], { immediate: false }))
  // An id that matches no household falls back to the first one, so this is undefined only while
  // the list is empty.
  const selected = computed(() => findHousehold(households.data, selectedId.value) ?? households.data[0])
  const options = { immediate: false, reloads: false, key: () => selected.value?.tabletId }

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

  const isHere = ({ tabletId }: OpenAlarm) => !!tabletId && String(tabletId) === String(selected.value?.tabletId)
  /** The home page knows of an alarm while the list doesn't have it yet, can't be read, or has it further down. */
  const openHere = computed(() => openAlarms.all.filter(isHere))
  const shown = computed(() => {
    // An alarm that both sources have is shown once, as the entry of the loaded list.
    const missing = openHere.value.map(announcedAlarm).filter((alarm) => !findAlarm(alarms.items, alarm))
    return worstFirst([...missing, ...alarms.items])
  })
  /** Whose alarms have been read. One that comes in later has a notice, as it may lie out of sight. */
  const readId = computed<Id | undefined>((before) =>
    alarms.waiting || alarms.failure ? before : selected.value?.tabletId,
  )
  // Fires once the alarms of another household have been read, because `readId` keeps its old
  // value during a read and after a failure. `isCovered` is declared further down, so this watch
  // must not become immediate.
  watch(readId, () => isCovered() || openAlarms.acknowledge(isHere))

  /** Undefined until it is known. Only a newer answer ends an alarm that is shown. */
  const status = computed(() => {
    const worst = warningStatus(shown.value)
    // An alarm on show outranks a failed or running read, so neither of them can hide it.
    if (worst !== 'safe') return worst
    // Further pages may hold an open alarm that the shared open alarms can't rule out yet. With
    // nothing urgent shown, that gives undefined, or 'unknown' once those are unreachable, but not
    // 'safe'.
    const mayHideAlarm = alarms.hasMore && !openAlarms.isKnown
    if (alarms.failure || (mayHideAlarm && openAlarms.isUnreachable)) return 'unknown'
    return alarms.waiting || mayHideAlarm ? undefined : 'safe'
  })

  /** Nobody has asked for it, so no error message covers an alarm. */
  async function follow(readMode = mode.reload) {
    // Both reads depend on the selected household, so the households are loaded first if there is
    // none. If there is still none afterwards, nothing else is read.
    if (!selected.value) await households.load()
    if (selected.value) await Promise.all([readMode(), alarms.reload()])
  }
  const reload = () => follow(mode.load)

  const { isInFront, isCovered, view } = usePageEvents({ pageBeforeIn: reload })
  // The address tells whose alarms the user sees.
  watch([selected, isInFront], ([household]) => {
    if (household && isInFront.value) replaceParams(view.value, {}, { tabletId: household.tabletId })
  })

  // The id in the push is compared without conversion, so it matches only if it arrives as text.
  onPushAbout(['BA-alert'], ({ TabletId }) => TabletId === String(selected.value?.tabletId) && follow())
  watch(doubts, () => follow())
  onReturn(() => follow())
  readEvery(
    timeToReadAgain,
    () => isInFront.value && !mode.waiting && !alarms.waiting,
    () => Promise.all([mode.refresh(), alarms.refresh()]),
  )
  // Somebody else may close what is shown.
  watch(
    [selected, () => openHere.value.map(({ key }) => key).join()],
    ([household], [before]) => household === before && follow(),
  )

  const goToGuard = ({ tabletId, comId }: PhoneHousehold) => page.open('guard', {}, { query: { tabletId, comId } })

  // Takes `shown` at the time of the tap, so an alarm that was only announced counts as listed and
  // `closeAlarms` doesn't ask about it again as a new one.
  const { run: closeAllAlarm } = useAction((household: PhoneHousehold) => closeAlarms(household, shown.value))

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
