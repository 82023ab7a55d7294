import { formatDate, parseDate } from '@/base/dates'
import type { PageRoute } from '@/base/pagePaths'
import { getGuest, guestQRcode } from '@/backend/endpoints/guests'
import { dataOf, listFrom } from '@/backend/http'
import { copyText } from '@/device/clipboard'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { t } from '../texts'
import { minuteText, validityAround } from '../visitorRules'

export function useVisitorPass({ params: { comId, arriveTime }, query }: PageRoute<'visitorSuccess'>) {
  const { qrcode: id, verificationCode = '' } = query
  const page = usePageNavigation()
  const arrival = parseDate(arriveTime).valueOf()
  const validity = validityAround(arrival)
  const validTimeText = `${minuteText(validity.begin)} - ${formatDate(validity.end, 'HH:mm')}`

  /** A code that the app knows from before may be void, as the family may have moved the visit, even there and back. */
  async function readQRcode() {
    if (!id) return ''
    const bookings = listFrom(await getGuest({ communityId: comId }))
    const known = bookings.find((booking) => String(booking.Id) === id)?.QRcode
    const isValid =
      known && parseDate(known.StartAt).valueOf() <= arrival && parseDate(known.DueAt).valueOf() >= arrival
    if (isValid) return known.Code
    return dataOf(await guestQRcode({ id, EstimatedTimeOfArrival: arriveTime }))
  }

  const { data: qrcodeData, ...request } = useLoad(readQRcode, '', { immediate: false, reloads: false })
  usePageEvents({ pageBeforeIn: () => qrcodeData.value || request.load() })

  const onBackPage = () =>
    page.cameFrom('visitorRecord') ? page.back() : page.open('visitorRecord', { comId }, { reloadCurrent: true })
  useBackKey(onBackPage)

  async function copyVerificationCode() {
    $showToast(t((await copyText(verificationCode)) ? 'VisitorSuccess.CopySuccess' : 'General.TryAgainLater'))
  }

  return { ...request, qrcodeData, verificationCode, validity, validTimeText, onBackPage, copyVerificationCode }
}
