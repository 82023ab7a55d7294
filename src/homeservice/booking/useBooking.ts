/*
 * Holds the state of the page on which a service's date and time are chosen. It starts from the
 * saved draft if there is one, and otherwise loads the working days and, for services with a clock
 * time, the opening hours. Selecting a date moves on to the first day that can be booked and fills
 * in times, from the user's own choice where that day offers it. Times that pass while the page is
 * open are replaced on entry and again before confirming. Leaving the page or confirming writes
 * the booking back to the draft.
 */
import { computed, reactive, ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { formatDate, startOfDay } from '@/base/dates'
import { mainGetServiceTimes, serviceCustomDatesGet30WorkingDays } from '@/backend/endpoints/services'
import { listFrom } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { useLatestRequest } from '@/shell/page/useLoad'
import { useDailyReload } from '@/shell/page/useNow'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { keepOrderOnExpiry } from '../options/keptOrder'
import { useOrderDraftStore, type Booking } from '../parts/orderDraft'
import { pageAfterBooking, saveToDraft } from '../parts/orderSteps'
import { timeTypeOf } from '../serviceRecord'
import { t, tList } from './texts'
import {
  bookingForm,
  chooseEnd,
  chooseTime,
  closedHours,
  firstOpenDay,
  isChosen,
  isOffered,
  slotsOf,
  sortDateTimeRange,
  sortOpenDateTime,
  startsAmong,
  timesOn,
  type Wanted,
} from './timeRules'

export function useBooking(service: Service) {
  const store = useAppStore()
  const draft = useOrderDraftStore()
  const { open } = usePageNavigation()
  const form = bookingForm(timeTypeOf(service))
  // An empty date gives the service's slots in general, since none of them can be over.
  const slotsOn = (date: string) => (form.hasSlot ? slotsOf(Number(service.reservation), date) : [])

  const saved = draft.orderData?.dateArray ? draft.orderData : null
  // Without a draft, `chooseTime([])` supplies times with empty lists and nothing selected.
  const booking = ref<Booking>({
    dateArray: saved?.dateArray ?? [],
    openDateTimeArray: saved?.openDateTimeArray ?? [],
    timeRange: saved?.timeRange ?? {},
    selectDate: saved?.selectDate ?? '',
    reservation: saved?.reservation ?? slotsOn('')[0] ?? 0,
    weekdayReservation: saved?.weekdayReservation ?? (form.hasDayKind ? 1 : 0),
    selectDateTime_start: saved?.selectDateTime_start ?? chooseTime([]),
    selectDateTime_due: saved?.selectDateTime_due ?? chooseTime([]),
  })
  // The earliest day on offer, shifted by the service's lead time. It is worked out at each call,
  // because the page can stay open past midnight.
  const firstDay = () => startOfDay(Date.now(), service.delay_work_day || 0)
  const isOutdated = saved?.dateArray?.some(({ FeatureDate }) => startOfDay(FeatureDate) < firstDay())
  // A draft whose calendar reaches back before the first day is loaded anew. Services without a
  // date need no calendar and are ready at once.
  const isLoaded = ref((saved !== null && !isOutdated) || !form.hasDate)
  /** The chosen times. Each day that offers them keeps them; otherwise its first time is suggested. */
  let choice: Record<'start' | 'end', Wanted> = {
    start: saved?.selectDateTime_start ?? {},
    end: saved?.selectDateTime_due ?? {},
  }
  const { waiting, failure, send } = useLatestRequest()

  async function readCalendar() {
    // Opening hours are requested only where a clock time is chosen; otherwise the ranges stay
    // empty.
    const [days, times] = await Promise.all([
      serviceCustomDatesGet30WorkingDays({ ServiceId: service.service_id, Date: formatDate(firstDay(), 'YYYY/MM/DD') }),
      form.clock && mainGetServiceTimes({ serviceId: service.service_id }),
    ])
    return { days: listFrom(days), ranges: times ? sortOpenDateTime(listFrom(times)) : [] }
  }

  const load = () =>
    send(readCalendar, ({ days, ranges }) => {
      // Days, hours and times must all be in place before `triggerSelectDate` below, which reads
      // them to find a day that can be booked.
      booking.value.dateArray = days.map((day) => ({ ...day, isCheck: false }))
      booking.value.openDateTimeArray = ranges
      booking.value.timeRange = form.clock ? sortDateTimeRange(ranges, form.clock.step) : {}
      const working = days.filter((day) => day.IsWork).map((day) => day.FeatureDate)
      // The date already selected comes first, then that of the quick appointment, then the first
      // working day. A date that is no longer a working day is passed over.
      const wanted = [booking.value.selectDate, draft.quickAppointment.date].find(
        (date) => date && working.includes(date),
      )
      triggerSelectDate(wanted ?? working[0] ?? '')
      isLoaded.value = true
    })

  const timesLeft = (date: string) => timesOn(date, booking.value.timeRange, Date.now())
  // `timesLeft` includes closing times, which can end a visit; these are the ones that can begin
  // it. With hours from 09:00 to 12:00, 12:00 is only in the former.
  const startsLeft = (date: string) => startsAmong(timesLeft(date), booking.value.openDateTimeArray, date)

  function canBook(date: string) {
    if (form.clock) return startsLeft(date).length > 0
    // A service without slots can be booked on any working day.
    return !slotsOn('').length || slotsOn(date).length > 0
  }

  /** Selects the date, or the next one that has times left. */
  function triggerSelectDate(wanted: string) {
    const { dateArray, reservation } = booking.value
    const { start, end } = choice
    const { date, skipped } = firstOpenDay(dateArray, wanted, canBook)
    // Names the days passed over as a range, such as "2026/03/02~2026/03/03", or as a single date.
    // If nothing was skipped, there is no message.
    const period = skipped.length > 1 ? `${skipped[0]}~${skipped.at(-1)}` : skipped[0]
    if (period) $showToast(tList('ServiceBooking.SelectedDateNoTime').join(period))
    booking.value.selectDate = date
    for (const day of dateArray) day.isCheck = day.FeatureDate === date
    const slots: number[] = slotsOn(date)
    // A slot that the new date lacks gives way to the first one left, or to 0 if there is none.
    if (!slots.includes(reservation)) booking.value.reservation = slots[0] ?? 0
    setTimes(start, isOffered(startsLeft(date), start) ? end : {}) // with another start, the visit could become longer
  }

  // The start is settled first, because the end is picked among the times after it. `choice` is
  // left as it is, so that a mere suggestion never counts as the user's choice.
  function setTimes(start: Wanted, end: Wanted) {
    const { selectDate } = booking.value
    const chosen = chooseTime(startsLeft(selectDate), start)
    booking.value.selectDateTime_start = chosen
    if (form.clock?.hasEnd) booking.value.selectDateTime_due = chooseEnd(timesLeft(selectDate), chosen, end)
  }

  function chooseTimes(start: Wanted, end: Wanted) {
    setTimes(start, end)
    // Keeps the times as they were settled, not as they were asked for: an end that the new start
    // has overtaken is stored with its replacement.
    choice = { start: booking.value.selectDateTime_start, end: booking.value.selectDateTime_due }
  }

  /** The chosen time may have come while the page was open. Returns whether it had. */
  function replacePastTime() {
    const { selectDate, reservation, selectDateTime_start: start } = booking.value
    if (!selectDate) return false
    // Nothing chosen yet counts as still left, so an empty start or slot isn't replaced here.
    const isLeft = form.clock
      ? !isChosen(start) || isOffered(timesLeft(selectDate), start)
      : !reservation || slotsOn(selectDate).some((slot) => slot === reservation)
    // Selecting the same date again picks its next time, or moves to a later day if it has none.
    if (!isLeft) triggerSelectDate(selectDate)
    return !isLeft
  }

  /** A calendar that hasn't loaded is not saved, so that the next visit asks for it again. */
  const save = () => isLoaded.value && saveToDraft(service, booking.value)

  function confirmBookingData() {
    if (!store.onLineType) return $disconnectionShowToast()
    const { selectDate, selectDateTime_start: start, selectDateTime_due, openDateTimeArray } = booking.value
    if (form.hasDate && !selectDate) return $alert(t('ServiceBooking.NoSelectedDateAlert'))
    const end = form.clock?.hasEnd ? selectDateTime_due : null
    // The end is required only for time types that have one.
    if (form.clock && !(isChosen(start) && (!end || isChosen(end))))
      return $alert(t('ServiceBooking.NoSelectedTimeAlert'))
    // The replacement is already selected by now, so the user sees it and has to confirm once
    // more.
    if (replacePastTime()) return $alert(t('ServiceBooking.SelectedTimePast'))

    const breaks = end ? closedHours(openDateTimeArray, selectDate, start, end) : []
    // This only informs: a booking across a break is allowed, and the steps below go on without
    // waiting for the alert.
    if (breaks.length) {
      $alert({
        alertTitle: t('ServiceBooking.MultiTimeSlotAlertTitle'),
        alertText: tList('ServiceBooking.MultiTimeSlotAlertText').join(breaks.join(t('General.ListSeparator'))),
      })
    }
    void $firebaseLogEvent('預約流程頁面', `button_下一步_時間選擇頁_${service.service_title}`)
    // The draft is written before the next page opens, so that the page can build on it.
    save()
    open(pageAfterBooking(service))
  }

  const { isCurrent } = usePageEvents({
    pageAfterIn() {
      void $firebaseSetCurrentScreen(`時間選擇頁_${service.service_title}`)
      if (!isLoaded.value && !store.onLineType) $disconnectionShowToast()
      // Time may have passed since the page was last in front, or since the draft was saved.
      replacePastTime()
    },
    pageBeforeOut: save,
  })
  keepOrderOnExpiry(isCurrent, () => void save())
  if (!isLoaded.value) void load()
  // Without a date there is no calendar that a new day could make stale.
  useDailyReload(() => form.hasDate && load())
  // Retries a failed reload only while an older calendar is on show.
  watch(reconnections, () => isLoaded.value && failure.value && load()) // of an earlier day

  return reactive({
    form,
    slots: computed(() => slotsOn(booking.value.selectDate)),
    booking,
    isLoaded,
    waiting,
    failure,
    load,
    confirmBtnDisabled: computed(() => !booking.value.selectDate && !booking.value.weekdayReservation),
    triggerSelectDate,
    // Changing one end passes the other along as it stands; `chooseEnd` then keeps it or moves it.
    setStart: (start: Wanted) => chooseTimes(start, booking.value.selectDateTime_due),
    setEnd: (end: Wanted) => chooseTimes(booking.value.selectDateTime_start, end),
    confirmBookingData,
  })
}
