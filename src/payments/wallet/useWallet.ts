/*
 * Shows the member's point balance and opens the e-wallet at the screen that belongs to the tapped
 * button. The balance is read before the page comes in, when the sign-in status changes and when
 * pages reload, and lands in one ref shared by all callers.
 */
import { watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { formatThousands } from '@/base/formats'
import { accountGetServiceAccountInfoCount } from '@/backend/endpoints/account'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { memberRef } from '@/backend/store/state'
import { succeeded } from '@/device/platform'
import { onReloadPages } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { loginScreenOpen } from '@/shell/router/screens'
import { plusPay } from './plusPay'

const entranceCodes = { 全盈首頁: '0', 付款碼: '1', 儲值: '3' }
export type WalletButton = keyof typeof entranceCodes

/** Outlives the page, so that the last balance shows at once. */
const bonusPoint = memberRef('–')

export function useWallet() {
  const store = useAppStore()

  async function readPoints() {
    bonusPoint.value = formatThousands(dataOf(await accountGetServiceAccountInfoCount()).BonusCount)
  }
  // Signing out triggers this too, but then nothing is requested. A failed read leaves the last
  // balance in place.
  const fetchBonusServicePoint = () => store.loginStatus && succeeded(readPoints())
  usePageEvents({ pageBeforeIn: fetchBonusServicePoint })
  watch(() => store.loginStatus, fetchBonusServicePoint)
  onReloadPages(fetchBonusServicePoint)

  // Ignores further taps while an opening is under way. A failed opening resets it too, because
  // succeeded turns the rejection into a result.
  let isOpening = false
  async function goPlusPay(label: WalletButton) {
    if (!store.loginStatus) return loginScreenOpen()
    if (isOpening) return
    isOpening = true
    void $firebaseLogEvent('全盈', label)
    await succeeded(plusPay.entrance(entranceCodes[label]))
    isOpening = false
  }

  return { bonusPoint, fetchBonusServicePoint, goPlusPay }
}
