/*
 * Collects what stands in the way of placing an order, as a flat list of faults. Each helper looks
 * at one part of the checkout and returns an empty list when that part doesn't apply or has no
 * fault. findFaults joins them in a fixed order, and the buyer's result also decides whether the
 * delivery region is judged. useValidation turns the list into warnings and speaks about its first
 * entry.
 */
import { listOf } from '@/base/data'
import { $priceFormat } from '@/base/formats'
import { isPhone } from '@/community/address/addressRules'
import { hostWord } from '@/i18n/hostWords'
import { coversArea } from '../coverage/coverage'
import { emptyInvoiceFields, invoiceFormatErrors } from '../invoice/invoiceRules'
import type { Checkout } from './checkoutState'
import type { Field } from './checkoutSections'
import { t } from './texts'

export interface Fault {
  field: Field
  reason: 'empty' | 'invalid' | 'outOfRegion'
  message: string
}

/**
 * With this channel id, channelFaults also asks for channel.other.
 */
export const otherChannel = '99'

const empty = (field: Field): Fault => ({
  field,
  reason: 'empty',
  message: t('ServiceCheckout.CheckDataRequiredItemEmpty'),
})
const invalid = (field: Field, message: string): Fault => ({ field, reason: 'invalid', message })

/** A fault for each field whose value is falsy. */
const required = (values: Partial<Record<Field, unknown>>) =>
  (Object.keys(values) as Field[]).filter((field) => !values[field]).map(empty)

function buyerFaults({ buyer, isPhoneVerified }: Checkout) {
  // A blank name hides the phone fault until it is filled in.
  if (!buyer.Name.trim()) return [empty('buyerName')]
  return isPhoneVerified ? [] : [invalid('buyerPhone', t('ServiceCheckout.CheckDataInvalidPhone'))]
}

function receiverFaults({ receiver, introData }: Checkout, isBuyerValid: boolean): Fault[] {
  const missing = required({
    receiverName: receiver.Name.trim(),
    receiverPhone: receiver.Phone.trim(),
    receiverPlace: receiver.City,
    receiverDetailedAddress: receiver.Address.trim(),
  })
  // The format and region checks need filled fields, so missing ones are reported alone.
  if (missing.length) return missing
  if (!isPhone(receiver.Phone)) return [invalid('receiverPhone', t('ServiceCheckout.CheckDataBasicDataInvalidPhone'))]
  // An uncovered region is held back while the buyer has a fault; its dialog can send the user to
  // another page.
  if (!isBuyerValid || coversArea(introData, receiver.City, receiver.Area)) return []
  return [{ field: 'receiverPlace', reason: 'outOfRegion', message: t('ServiceCheckout.CheckDataNotInRegionTitle') }]
}

function householdFaults({ selectedCom, buyer: { Phone } }: Checkout) {
  if (!selectedCom) return [empty('household')]
  // A phone starting with 09 must have 10 characters: 091234567 has 9 and is refused.
  const isMalformed = Phone.startsWith('09') && Phone.length !== 10
  return isMalformed ? [invalid('household', t('ServiceCheckout.CheckDataBasicDataInvalidPhone'))] : []
}

function locationFaults(checkout: Checkout, isBuyerValid: boolean) {
  if (checkout.isConsultationService) return []
  if (checkout.isAddressMode) return receiverFaults(checkout, isBuyerValid)
  return checkout.isHouseholdMode ? householdFaults(checkout) : []
}

const photoFaults = ({ showPhotos, introData, orderTempData }: Checkout) =>
  showPhotos && introData.ImageIsRequired ? required({ imageUpload: orderTempData.updateOrderImg.length }) : []

/** Why the order can't be paid in the way that the user chose, or in any; empty if it can. */
export function paymentObstacle(checkout: Checkout) {
  const { introData, paymentWays, paymentOption, paymentSelectObject, orderTempData } = checkout
  const isPaidNow = !checkout.isConsultationService && checkout.discountPrice > 0
  // Nothing to pay, a way already found in paymentSelectObject, or no listed payment types each
  // mean that there is no obstacle.
  if (!isPaidNow || paymentSelectObject || !listOf(introData.PaymentTypeWithPaymentTiming).length) return ''
  // Its amount isn't known until the quotation.
  if (checkout.isQuotationMode && !paymentOption.length) return ''
  // The message names the chosen way, or the first one if the choice isn't among paymentWays.
  const way = paymentWays.find(({ PaymentTypeId }) => PaymentTypeId === orderTempData.paymentSelect) ?? paymentWays[0]
  if (!way) return t('ServiceCheckout.PaymentTypeUnsupported')
  const amount = $priceFormat(way.MinimumOrderAmountOfEnablePaymentType)
  const key = paymentOption.length ? 'PaymentTypeBelowMinimum' : 'PaymentTypesBelowMinimum'
  return t(`ServiceCheckout.${key}`, { name: hostWord(way.PaymentTypeName), amount })
}

function paymentFaults(checkout: Checkout) {
  const obstacle = paymentObstacle(checkout)
  return obstacle ? [invalid('paymentType', obstacle)] : []
}

function invoiceFaults({ showInvoice, platformIssuesInvoice, invoice }: Checkout) {
  if (!showInvoice || !platformIssuesInvoice) return []
  const missing = emptyInvoiceFields(invoice)
  // A blank field can also fail its format. It is reported as empty alone, since useValidation
  // keeps the last warning for a repeated field.
  const malformed = invoiceFormatErrors(invoice).filter(({ field }) => !missing.includes(field))
  return [...missing.map(empty), ...malformed.map(({ field, message }) => invalid(field, message))]
}

function consultationFaults({ isPlatformConsultation, orderConfirmData }: Checkout) {
  if (!isPlatformConsultation) return []
  // Without a ticked entry, some gives false, which required turns into a fault.
  return required({
    contactMethod: orderConfirmData.contactMethodList.some(({ isCheck }) => isCheck),
    contactTime: orderConfirmData.contactTimeList.some(({ isCheck }) => isCheck),
  })
}

function channelFaults({ orderConfirmData: { channel } }: Checkout) {
  const id = String(channel.channel_type_id)
  // The text '0' is truthy, so it is turned into false by hand. Id '99' with an empty text gives a
  // channelOther fault, while id '5' makes that entry true and asks for no text.
  return required({ channelType: id !== '0' && id, channelOther: id !== otherChannel || channel.other })
}

/** Everything that keeps the order from being placed. The first fault is the one to tell the user about. */
export function findFaults(checkout: Checkout): Fault[] {
  const ofBuyer = buyerFaults(checkout)
  return [
    ...ofBuyer,
    ...locationFaults(checkout, !ofBuyer.length),
    ...photoFaults(checkout),
    ...paymentFaults(checkout),
    ...invoiceFaults(checkout),
    ...consultationFaults(checkout),
    ...channelFaults(checkout),
  ]
}
