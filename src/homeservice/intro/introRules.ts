import { EnvConfig } from '@/base/env'
import { formatThousands } from '@/base/formats'
import type { Service } from '@/backend/records/services'
import { language } from '@/i18n/messages'
import { isBooking, isVendorConsultation, webAddressOf } from '../serviceRecord'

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

export function orderButtonKey(service: Service) {
  if (service.ServiceProcessMode?.Mode === 'AppointedStore') return 'ServiceIntro.ConfirmPurchase'
  if (service.IsProductMode) return 'ServiceIntro.ConfirmBuyProduct'
  if (isBooking(service)) return 'ServiceIntro.ConfirmOrder'
  return isVendorConsultation(service) ? 'ServiceIntro.ConfirmConsultation' : 'General.Next'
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
