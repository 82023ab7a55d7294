/*
 * Works out what a visitor's pass shows. It starts from the arrival time in the route, and `load`
 * then replaces that with what `readPass` finds in the community's bookings. The QR code, the
 * validity and the hint about a lacking code are all derived from that one `pass` value. A visit
 * that turns out to be over shows a toast and leaves the page through `onBackPage`.
 */
import { computed, watch } from 'vue'
import { formatDate, timeOf } from '@/base/dates'
import type { PageRoute } from '@/base/pagePaths'
import { getGuest, guestQRcode, type VisitorBooking } from '@/backend/endpoints/guests'
import { dataOf, listFrom } from '@/backend/http'
import { copyText } from '@/device/clipboard'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { t } from '../texts'
import { isVisitOver, minuteText, validityAround } from '../visitorRules'

export function useVisitorPass({ params: { comId, arriveTime }, query }: PageRoute<'visitorSuccess'>) {
  const { qrcode: id, voidCode, verificationCode = '' } = query
  const page = usePageNavigation()
  const handedOver = { arriveTime, qrcodeData: '', isOver: false }

  // The id in the query is text, so the booking's number is converted before comparing: 5 matches
  // '5'. The verification code counts only without an id.
  const isThisVisit = ({ Id, GuestVerificationCode }: VisitorBooking) =>
    id ? String(Id) === id : GuestVerificationCode?.VerificationCode === verificationCode

  /** The family may move the visit, even there and back, which makes a QR code void. */
  async function readPass() {
    // With neither an id nor a verification code there is nothing to look up, so no request is
    // sent.
    if (!id && !verificationCode) return handedOver
    const visit = listFrom(await getGuest({ communityId: comId })).find(isThisVisit)
    if (visit && isVisitOver(visit)) return { ...handedOver, isOver: true }
    const EstimatedTimeOfArrival = visit?.BookGuest?.EstimatedTimeOfArrival ?? arriveTime
    const { begin, end } = validityAround(timeOf(EstimatedTimeOfArrival))
    const known = visit?.QRcode
    // Texts like 2026/05/01 13:30 have a fixed width and run from year to minute, so comparing
    // them as strings compares the times. Seconds drop out: a code that starts at 13:30:20 still
    // covers 13:30:00.
    const isValid =
      known &&
      known.Code !== voidCode &&
      minuteText(known.StartAt) <= minuteText(begin) &&
      minuteText(known.DueAt) >= minuteText(end)
    const readCode = () =>
      guestQRcode({ id: id ?? '', EstimatedTimeOfArrival })
        .then(dataOf)
        .catch(() => '') // the new time counts all the same
    return {
      arriveTime: EstimatedTimeOfArrival,
      qrcodeData: isValid ? known.Code : id ? await readCode() : '',
      isOver: false,
    }
  }

  const { data: pass, waiting, load } = useLoad(readPass, handedOver, { immediate: false })
  const qrcodeData = computed(() => pass.value.qrcodeData)
  // A pass opened by verification code alone has no id to request a QR code with, so it never
  // counts as lacking one.
  const lacksQRcode = computed(() => !!id && !waiting.value && !pass.value.qrcodeData && !pass.value.isOver)
  const validity = computed(() => validityAround(timeOf(pass.value.arriveTime)))
  const validTimeText = computed(() => {
    const { begin, end } = validity.value
    return `${minuteText(begin)} - ${formatDate(end, 'HH:mm')}`
  })
  // Coming back to a page that already shows a code sends no new request.
  usePageEvents({ pageBeforeIn: () => qrcodeData.value || load() })

  const onBackPage = () =>
    page.cameFrom('visitorRecord') ? page.back() : page.open('visitorRecord', { comId }, { reloadCurrent: true })
  useBackKey(onBackPage)

  // Each finished read puts a new object into `pass`, which is what triggers this.
  watch(pass, ({ isOver }) => isOver && page.toastAndBack(t('VisitorSuccess.Over'), 500, onBackPage))

  async function copyVerificationCode() {
    $showToast(t((await copyText(verificationCode)) ? 'VisitorSuccess.CopySuccess' : 'General.TryAgainLater'))
  }

  return {
    waiting,
    load,
    qrcodeData,
    lacksQRcode,
    verificationCode,
    validity,
    validTimeText,
    onBackPage,
    copyVerificationCode,
  }
}
