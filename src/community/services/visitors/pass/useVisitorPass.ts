import { formatDate, parseDate } from '@/base/dates'
import type { PageRoute } from '@/base/pagePaths'
import { guestQRcode } from '@/backend/endpoints/guests'
import { dataOf } from '@/backend/http'
import { copyText } from '@/device/clipboard'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useBackKey } from '@/shell/router/backKey'
import { t } from '../texts'
import { minuteText, validityAround } from '../visitorRules'

export function useVisitorPass({ params: { comId, arriveTime }, query }: PageRoute<'visitorSuccess'>) {
  const { qrcode: id, isUnChangeTime, originQRcode = '', verificationCode = '' } = query
  const page = usePageNavigation()
  const validity = validityAround(parseDate(arriveTime).valueOf())
  const validTimeText = `${minuteText(validity.begin)} - ${formatDate(validity.end, 'HH:mm')}`

  async function readQRcode() {
    if (!id) return ''
    if (isUnChangeTime === 'true' && originQRcode) return originQRcode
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
