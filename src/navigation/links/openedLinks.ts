/*
 * Turns addresses opened from outside and taps on widget cards into links for the scheme code,
 * which is loaded on first use. Both take the same path: a wallet address first gets the wallet
 * initialized, then the splash screen has to be gone and a short pause over. A card without a name
 * shows a message and still opens the card list.
 */
import { $sleep } from '@/base/data'
import { lazy } from '@/base/lazy'
import { initPlusPay } from '@/backend/services/plusPayBinding'
import { onOpenUrl } from '@/device/lifeCycle'
import { widget, type WidgetCard } from '@/device/widget'
import { $showToast } from '@/shell/dialogs/dialogs'
import { whileOpening } from '@/shell/router/closing'
import { splashGone } from '@/shell/startup/splash'

export const openByUrlScheme = lazy(async () => (await import('./urlScheme')).openByUrlScheme)

const timeToSettle = 200

/** A deep link waits until the app is visible. */
async function follow(address: string) {
  if (/pluspay/i.test(address)) await initPlusPay()
  await splashGone
  await $sleep(timeToSettle)
  await openByUrlScheme(address, 'deep_link')
}

const familyCard = '999'

function openCard({ CardName, CardId, MemberCode }: Partial<WidgetCard>) {
  const wallet = 'redezedavared://mCard'
  if (!CardName) $showToast('發生未知錯誤，請自行選擇卡片。')
  if (!CardName || CardName === 'AddNewCard') return follow(wallet)
  // The number may arrive as a number or a text, so it is compared as text. Encoding keeps a
  // semicolon in the member code from starting another value.
  const member = String(CardId) === familyCard ? `;memberCode=${encodeURIComponent(MemberCode ?? '')}` : ''
  return follow(`${wallet}?id=${CardId}${member}`)
}

/** Handles deep links and taps on the home screen widget. */
export function followOpenedLinks() {
  onOpenUrl((address) => void whileOpening(follow(address)))
  void widget.init((card) => void openCard(card))
}
