/*
 * Takes a filled-in reservation form through the booking: local checks, consent to the cost, a
 * fresh estimate, the sending, and what follows success or refusal. The action works on the
 * estimate the member saw when pressing the button, and check compares it with the current one.
 * isSettled is shared by the action, the refusal dialog and state: it blocks a second booking once
 * the server has answered for good, until the page comes in again. state condenses the form and
 * these flags into one word for the page.
 */
import { computed, ref } from 'vue'
import { facilitiesSendReservation } from '@/backend/endpoints/facilities'
import { descriptionOf } from '@/backend/http'
import { $alert, $confirm, alertAndWait } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { NotSent } from '@/shell/dialogs/outcomes'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { useAction } from '@/shell/page/useAction'
import { useAgreement, type Fact } from '@/shell/page/useAgreement'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { linkTo } from '@/shell/router/views'
import { t } from '../texts'
import { setCalendarInfo, timeOn, type Booking } from './calendarReminder'
import type { Estimate } from './bookingPoints'
import type { ReservationForm } from './useReservationForm'

const confirmUseCashPoint = () =>
  $confirm({
    confirmTitle: '',
    confirmText: t('FacilityReservation.ConfirmUseCashPointText'),
    confirmButton: t('FacilityReservation.ConfirmReservation'),
    cancelButton: t('FacilityReservation.CancelReservation'),
  })

const confirmUnenoughPoint = () =>
  $confirm({
    confirmTitle: t('FacilityReservation.ConfirmReservation'),
    confirmText: t('FacilityReservation.ConfirmUnenoughPointText'),
    confirmButton: t('FacilityReservation.MakeReservation'),
    cancelButton: t('FacilityReservation.Wait'),
  })

/**
 * Asks about cash points first and skips the second question after a no. An estimate with neither
 * flag passes without any dialog.
 */
async function agreesToPay({ usesCash, needsReminder }: Estimate) {
  if (usesCash && !(await confirmUseCashPoint())) return false
  return !needsReminder || confirmUnenoughPoint()
}

const pointsFact = (label: string, count: number): Fact => ({
  label,
  value: `${count}${t('FacilityDetail.Point', { count })}`,
})

/** Sends the form's booking, once. */
export function useReservation(form: ReservationForm) {
  const page = usePageNavigation()
  /** Keeps the button busy from the server's final answer until the page is left. */
  const isSettled = ref(false)
  // A page that is shown again would otherwise stay at 'booking' and ignore each press.
  usePageEvents({ pageBeforeIn: () => (isSettled.value = false) })

  const { stillAgreed } = useAgreement<Estimate>({
    async read() {
      // A string is the form's sentence that the choice can't be booked any more, and is passed on
      // as it is.
      const now = await form.readEstimate()
      if (typeof now === 'string') return now
      // The server would take cash points for what is missing, which the page offers now.
      return now.isUnaffordable ? t('FacilityReservation.UnAvailableReservationText2') : now
    },
    // These are the amounts the member agrees to: a total of 100 with 30 from cash gives two
    // facts, one without cash gives just the total.
    facts: ({ total, usesCash, cash }) => [
      pointsFact(t('FacilityReservation.PointDeduction'), total),
      ...(usesCash && cash ? [pointsFact(t('FacilityReservation.CashPoint'), cash.used)] : []),
    ],
  })

  async function reselectTime() {
    const isClosedByUser = await alertAndWait({
      alertTitle: t('FacilityReservation.ReservationUnavailable'),
      alertText: t('FacilityReservation.ReservationOverStartTime'),
      confirmButton: t('FacilityReservation.ReselectTime'),
    })
    // A new time is proposed only if the member closed the message. Otherwise the choice stays as
    // it was.
    if (isClosedByUser) void form.proposeTime()
  }

  async function offerCalendar(booking: Booking) {
    const question = {
      confirmTitle: t('FacilityReservation.ReservationSuccessTitle'),
      confirmText: t('FacilityReservation.ReservationSuccessText', { facilityName: booking.facility.pf_name }),
      confirmButton: t('FacilityReservation.AddToCalendar'),
      cancelButton: t('FacilityReservation.NoNeed'),
    }
    // The calendar is not waited for, and the records open whatever the answer was, since the
    // booking itself is already made.
    if (await $confirm(question)) void setCalendarInfo(booking)
    page.open('facilityRecord', { comId: form.comId })
  }

  async function showRefusal(error: unknown) {
    // Set before the dialog opens, so that the button can't send again while the refusal is being
    // read.
    isSettled.value = true
    const goesBack = await $confirm({
      confirmText: descriptionOf(error) || t('FacilityReservation.ReservationFailure'),
      confirmButton: t('General.Confirm'),
      cancelButton: t('FacilityReservation.BackToFacilityList'),
    })
    // The strict comparison leaves a third case: a result that is neither true nor false navigates
    // nowhere.
    if (goesBack) page.back()
    else if (goesBack === false) page.backTo(`/facility/facilityList/${form.comId}`)
  }

  /** The server can't recognise a repeated booking, so the usual "try again" could use the points twice. */
  async function warnOfUnconfirmedBooking() {
    if (await offerToCheck(t('FacilityReservation.ViewReservations')))
      page.open('facilityRecord', { comId: form.comId })
  }

  const { run: handleFacilityReservation, busy } = useAction(
    async (shown: Estimate) => {
      // Read out of the form before the first await, so that a change of the choices during the
      // dialogs doesn't alter the request.
      const { comId, facility, date, start, end, people } = form
      const household = form.households.selected
      if (isSettled.value || !household || !start || !end || shown.isUnaffordable) return
      // Written as a negation so that a NaN timestamp also leads to choosing another time. A start
      // at exactly this moment still passes.
      if (!(timeOn(date, start) >= Date.now())) return reselectTime
      if (!(await agreesToPay(shown))) return
      // check replaces this with the fresh estimate, so that the calendar notes show the points as
      // they are at the booking.
      let estimate = shown
      const booking = {
        subject: `facility ${facility.pf_id} ${date}`,
        title: facility.pf_name,
        page: linkTo('facilityRecord', { comId }),
        spinner: true, // it also blocks the back key: whoever missed the outcome might book and pay again
        // Asks about a shortage again only if it is new. Someone who was already reminded in
        // agreesToPay has agreed to it, while a no here ends the booking with NotSent.
        async check() {
          estimate = await stillAgreed(shown)
          const isShortByNow = estimate.needsReminder && !shown.needsReminder
          if (isShortByNow && !(await confirmUnenoughPoint())) throw new NotSent()
        },
      }
      // The times go out as they are in the slot: an end of 24:00 stays hour 24 here, because the
      // cap to 23:59 applies in timeOn alone.
      const request = {
        com_id: comId,
        tablet_id: household.Tablet_id,
        pf_id: facility.pf_id,
        day: date,
        start_hour: start.hour,
        start_min: start.min,
        due_hour: end.hour,
        due_min: end.min,
        user: people,
      }
      await sendOnce(booking, () => facilitiesSendReservation(request))
      // Set before the follow-up is returned, so the button stays blocked while the calendar
      // question is open.
      isSettled.value = true
      return () => offerCalendar({ facility, date, start, end, people, estimate, tabletName: household.Tablet_note })
    },
    {
      errors: {
        400005: showRefusal,
        403000: showRefusal,
        unknown: warnOfUnconfirmedBooking,
        default: () => $alert(t('FacilityReservation.ReservationFailure')),
      },
    },
  )

  // The order matters. loadSlots empties the slots at once, so a form that is still loading has no
  // end either and would read as 'noSlots' if that were tested before 'incomplete'.
  const state = computed(() => {
    if (busy.value || isSettled.value) return 'booking'
    if (form.slots.waiting || form.slots.failure || !form.households.selected) return 'incomplete'
    if (!form.end) return 'noSlots'
    return form.estimate.isUnaffordable ? 'unaffordable' : 'ready'
  })

  return { state, isSettled, handleFacilityReservation }
}
