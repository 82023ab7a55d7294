import { EnvConfig } from '@/base/env'
import { formatThousands } from '@/base/formats'
import type { Service } from '@/backend/records/services'
import { language } from '@/i18n/messages'
import { webAddressOf } from '../serviceRecord'

export function formatNumber(count: number) {
  if (count < 10_000) return formatThousands(count)
  const tenThousands = Math.floor(count / 10_000)
  return language.value === 'zhTW' ? `${tenThousands}萬+` : `${formatThousands(tenThousands * 10_000)}+`
}

/** The price as a number; undefined if it is a text to show as it is. */
export function priceOf(price: Service['RecommendedSellingPrice'] | null) {
  const amount = String(price ?? '').trim() ? Number(price) : NaN
  return Number.isFinite(amount) ? amount : undefined
}

export function orderButtonKey({ ServiceProcessMode, IsProductMode, order_mode_id }: Service) {
  if (ServiceProcessMode?.Mode === 'AppointedStore') return 'ServiceIntro.ConfirmPurchase'
  if (IsProductMode) return 'ServiceIntro.ConfirmBuyProduct'
  if (order_mode_id === 1) return 'ServiceIntro.ConfirmOrder'
  return order_mode_id === 3 ? 'ServiceIntro.ConfirmConsultation' : 'General.Next'
}

const categoryWithForms = 6

/** The web address that a redirection opens. A form with a prefill field gets the member's phone number. */
export function redirectionAddress(uri: string | null | undefined, category: number, phone?: string | null) {
  const address = webAddressOf(uri)
  if (!address) return undefined
  const isPrefilled =
    category === categoryWithForms && address.startsWith(EnvConfig.FormsUrl) && address.includes('entry.')
  return isPrefilled && phone ? address + encodeURIComponent(phone) : address
}
