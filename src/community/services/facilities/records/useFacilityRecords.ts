/*
 * Drives the page of a community's facility bookings, split into current and past ones. The split
 * is derived from the loaded entries and a running clock, so a booking can move to the past
 * without a reload. Cancelling asks first, then writes, marks the entry locally and reloads.
 */
import { computed, ref, watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { facilitiesGetResHistory, facilitiesSetCancelReservation } from '@/backend/endpoints/facilities'
import { listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { unlessDone } from '@/backend/writeOnce'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { useNow } from '@/shell/page/useNow'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { leaveFormerCommunity } from '@/community/frame/leaveFormerCommunity'
import { t } from '../texts'
import { classifyRecord, Status, type ReservationRecord } from './bookingRules'

export function useFacilityRecords(comId: string) {
  const page = usePageNavigation()
  const now = useNow()
  const tab = ref<'done' | 'past'>('done')
  // `readNow` is kept out of what the page receives; only the cancellation below uses it.
  const {
    data: entries,
    readNow,
    ...request
  } = useLoad(async () => listFrom(await facilitiesGetResHistory({ com_id: comId })), [], {
    immediate: false,
    onError: leaveFormerCommunity(page, comId),
  })

  const records = computed(() => {
    // Reads `now`, so both lists are worked out again when the clock changes.
    const all = entries.value.map((entry) => classifyRecord(entry, now.value))
    return { done: all.filter(({ isCurrent }) => isCurrent), past: all.filter(({ isCurrent }) => !isCurrent) }
  })

  const openOnPastVisits = () => {
    // Switches only if there is something to see there; with both lists empty the tab stays on
    // `done`.
    if (!records.value.done.length && records.value.past.length) tab.value = 'past'
  }
  // Only the first change of the entries may choose the tab. Later reloads would otherwise
  // override the user's own choice.
  watch(entries, openOnPastVisits, { once: true })

  const goFacilityList = () => page.backTo(`/facility/facilityList/${comId}`)
  /** After a booking, the way back skips the form and the facility's page. */
  const handleBackPage = () => (page.cameFrom('facilityReservation') ? goFacilityList() : page.back())
  // Without this, the back key could lead back into the form after a booking.
  useBackKey(handleBackPage)

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('facilityRecord')
      // Leaves by `handleBackPage`, so the form is skipped in this case too.
      if (!useAppStore().onLineType) page.toastAndBack(t('General.NetworkError'), 500, handleBackPage)
      void request.load()
    },
  })

  const { run: cancelReservation } = useAction(
    async ({ res_id }: ReservationRecord) => {
      // The check reads the list anew, because the entries on screen can't tell whether the server
      // has already cancelled this booking.
      await unlessDone(facilitiesSetCancelReservation({ res_id }), async () =>
        (await readNow()).some((entry) => entry.res_id === res_id && entry.res_status === Status.cancelled),
      )
      // Stays true even if the reload fails.
      entries.value = entries.value.map((entry) =>
        entry.res_id === res_id ? { ...entry, res_status: Status.cancelled } : entry,
      )
      // Comes after the local change, so the booking already counts as past while the reload runs.
      await request.load()
      return () => {
        // A cancelled booking is no longer current, so it is found under the past ones.
        tab.value = 'past'
        $alert(t('FacilityRecord.CancelReservationSuccess'))
      }
    },
    {
      spinner: true,
      errors: {
        default: () => $alert(t('FacilityRecord.CancelReservationFailure')),
      },
    },
  )

  async function handleCancelReservation(record: ReservationRecord) {
    // The question depends on the refund: `return_point` 1 takes the first text, other values the
    // second.
    const question = {
      confirmText: t(`FacilityRecord.CancelReservationText${record.return_point === 1 ? 1 : 2}`),
      confirmButton: t('General.Confirm'),
    }
    // The action, with its spinner, starts only after the user agrees.
    if (await $confirm(question)) await cancelReservation(record)
  }

  return { ...request, tab, records, handleBackPage, goFacilityList, handleCancelReservation }
}
