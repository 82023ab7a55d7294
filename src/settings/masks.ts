import type { PersonalInfo } from '@/backend/session/membership'
import { maskedPhone } from '@/shell/forms/fields'

/** Keeps the first two characters before the at sign: yi*******@example.com. */
export function maskedEmail(address: string) {
  if (!address) return ''
  const [name = '', domain = ''] = address.split('@')
  return `${name.slice(0, 2).padEnd(name.length, '*')}@${domain}`
}

/** The account's number, with the country code in place of the leading 0: +886912***678. */
export function accountPhone({ PhoneAccount, CountryCode }: PersonalInfo, isMasked: boolean) {
  if (!PhoneAccount) return ''
  const phone = isMasked ? maskedPhone(PhoneAccount) : PhoneAccount
  return CountryCode ? CountryCode + phone.slice(1) : phone
}

/** The number that a code was sent to: +886-912***678. */
export const maskedRecipient = (phone: string) => `+886-${maskedPhone(phone).slice(1)}`

export const maskedId = (id: string, kept: number) => `${id.slice(0, kept)}*****${id.slice(-kept)}`
