import { formatDate, timeOf } from '@/base/dates'
import type { VisitorBooking } from '@/backend/endpoints/guests'
import { fullPhone } from '@/shell/forms/fields'
import { t } from './texts'

const minute = 60_000
const hour = 60 * minute

export const minuteText = (time: string | number | undefined) => formatDate(time, 'YYYY/MM/DD HH:mm')

/** The seconds stay. */
const toFiveMinutes = (time: number, round: (value: number) => number) =>
  round(Math.floor(time / minute) / 5) * 5 * minute + (time % minute)

export const roundDown = (time: number) => toFiveMinutes(time, Math.floor)
export const defaultArrival = (now: number) => toFiveMinutes(now + 2 * hour, Math.ceil)

/** A time within the current minute isn't past yet. */
export const isPast = (time: number, now: number) => time < Math.floor(now / minute) * minute

/** From when on an arrival can't be registered yet. */
export const tooLate = (now: number) => now + 48 * hour

/** Why the arrival time can't be picked; undefined if it can. */
export function arrivalRefusal(time: number, now: number) {
  if (isPast(time, now)) return t('VisitorRegistration.PastTimeAlert')
  if (time >= tooLate(now)) return t('VisitorRegistration.DeadTimeAlert')
}

export interface Validity {
  begin: number
  end: number
}

export const validityAround = (arrival: number): Validity => ({
  begin: arrival - 30 * minute,
  end: arrival + 30 * minute,
})

/** No code lets this visitor in any more. */
export const isVisitOver = ({ CancelInfo, ArrivedInfo }: VisitorBooking) => Boolean(CancelInfo ?? ArrivedInfo)

/** Also once the time for it is over. */
export const areCodesVoid = (visit: VisitorBooking, now: number) =>
  isVisitOver(visit) ||
  timeOf(visit.QRcode?.DueAt ?? validityAround(timeOf(visit.BookGuest?.EstimatedTimeOfArrival)).end) < now

/** Whether an expected visitor has no QR code, because its request failed or the arrival time has changed. */
export const lacksCode = (visit: VisitorBooking, now: number) =>
  !visit.QRcode && !isVisitOver(visit) && validityAround(timeOf(visit.BookGuest?.EstimatedTimeOfArrival)).end > now

export const limitLicensePlate = (text: string) => text.slice(0, text.includes('-') ? 8 : 7)

/** An error message for each field, empty where the field is fine. The order is the form's. */
export function checkForm(
  form: { hasTablet: boolean } & Pick<VisitorBooking, 'GuestName' | 'CellPhone' | 'LicensePlateNumber'>,
) {
  const incomplete = t('VisitorRegistration.VisitorDataIncompleteErrorMsg')
  const { length } = form.GuestName.trim()
  const isPhoneValid = /^(09\d{8})?$/.test(fullPhone(form.CellPhone))
  return {
    tablet: form.hasTablet ? '' : incomplete,
    GuestName: length >= 2 ? '' : length ? t('VisitorRegistration.VisitorNameLimitErrorMsg') : incomplete,
    CellPhone: isPhoneValid ? '' : t('VisitorRegistration.VisitorPhoneNumberErrorMsg'),
    LicensePlateNumber: /^[a-z\d-]*$/i.test(form.LicensePlateNumber)
      ? ''
      : t('VisitorRegistration.VisitorCarNumberErrorMsg'),
  }
}
