import { $fullChar2halfChar } from '@/base/formats'
import { $checkCarrierFormat, $checkTaxIdNumber, $validateEmail } from '@/base/validators'
import type { InvoiceSettings } from '@/backend/store/session'
import { donationUnits } from '@/settings/invoices/donationUnits'
import { t } from './texts'

/** An order may have an invoice of none of these kinds, such as one on paper. */
export const invoiceKind = { none: 0, personal: 1, company: 2, donation: 3, carrier: 4 } as const
export type InvoiceKind = (typeof invoiceKind)[keyof typeof invoiceKind]

/** The values of all kinds, so that switching the kind loses nothing. */
export interface Invoice {
  invoiceSelect: InvoiceKind
  personalMail: string
  companyMail: string
  /** The company's tax id. */
  id_number: string
  /** The donation code. */
  npoban: string
  /** The mobile barcode. */
  carrier_id: string
}

export type InvoiceField = 'personalMail' | 'companyMail' | 'id_number' | 'carrier_id'

/** For each kind: what the user types, and how the server names the kind. */
const kinds = {
  0: { fields: [], InvoiceMark: 0, InvoiceCarrierType: 0 },
  1: { fields: ['personalMail'], InvoiceMark: 1, InvoiceCarrierType: 2 },
  2: { fields: ['companyMail', 'id_number'], InvoiceMark: 1, InvoiceCarrierType: 1 },
  3: { fields: [], InvoiceMark: 2, InvoiceCarrierType: 1 },
  4: { fields: ['carrier_id'], InvoiceMark: 1, InvoiceCarrierType: 3 },
} satisfies Record<InvoiceKind, { fields: InvoiceField[]; InvoiceMark: number; InvoiceCarrierType: number }>

export function invoiceKindOf(invoiceMark: number, carrierType: number) {
  const isKind = (kind: InvoiceKind) =>
    kinds[kind].InvoiceMark === invoiceMark && kinds[kind].InvoiceCarrierType === carrierType
  return Object.values(invoiceKind).find(isKind) ?? invoiceKind.none
}

const fieldsOf = ({ invoiceSelect }: Invoice): InvoiceField[] => kinds[invoiceSelect].fields

export const emptyInvoice = (): Invoice => ({
  invoiceSelect: invoiceKind.personal,
  personalMail: '',
  companyMail: '',
  id_number: '',
  npoban: donationUnits[0]?.NPOBAN ?? '',
  carrier_id: '',
})

/** Upper case without white space, starting with "/", at most eight characters. */
export function cleanCarrier(typed: string) {
  const code = typed.replace(/\s/g, '').toUpperCase()
  return (code && !code.startsWith('/') ? `/${code}` : code).slice(0, 8)
}

const firstFilled = (...texts: (string | null | undefined)[]) => texts.find(Boolean) ?? ''

/** The invoice with the member's saved settings laid over it. `email` stands in where they have no address. */
export function withSavedSettings(invoice: Invoice, saved: InvoiceSettings | null, email?: string): Invoice {
  const { DefaultInvoiceType, Personal, Company, Donate, Carrier } = saved ?? {}
  return {
    invoiceSelect: DefaultInvoiceType && DefaultInvoiceType in kinds ? DefaultInvoiceType : invoice.invoiceSelect,
    personalMail: firstFilled(Personal?.Email, email, invoice.personalMail),
    companyMail: firstFilled(Company?.Email, email, invoice.companyMail),
    id_number: firstFilled(Company?.TaxIDNumber, invoice.id_number),
    npoban: firstFilled(Donate?.NPOBAN, invoice.npoban),
    carrier_id: cleanCarrier(firstFilled(Carrier?.Code, invoice.carrier_id)),
  }
}

export const emptyInvoiceFields = (invoice: Invoice) => fieldsOf(invoice).filter((field) => !invoice[field].trim())

export const cleanMail = (mail: string) => $fullChar2halfChar(mail).trim()
const mailFormat = { test: (mail: string) => $validateEmail(cleanMail(mail)), error: 'CheckDataInvalidMail' } as const
const formats = {
  personalMail: mailFormat,
  companyMail: mailFormat,
  id_number: { test: $checkTaxIdNumber, error: 'CheckDataInvalidTaxNumber' },
  carrier_id: { test: $checkCarrierFormat, error: 'CheckDataInvalidCarrier' },
} as const

/** The malformed fields of the chosen kind, in the form's order. An empty field is malformed too. */
export const invoiceFormatErrors = (invoice: Invoice) =>
  fieldsOf(invoice)
    .filter((field) => !formats[field].test(invoice[field]))
    .map((field) => ({ field, message: t(`ServiceCheckout.${formats[field].error}`) }))

/** The invoice in the fields of a new order. */
export function invoiceOrderFields(invoice: Invoice) {
  const kind = invoice.invoiceSelect
  const { InvoiceMark, InvoiceCarrierType } = kinds[kind]
  const isCompany = kind === invoiceKind.company
  return {
    mail: cleanMail(isCompany ? invoice.companyMail : kind === invoiceKind.personal ? invoice.personalMail : ''),
    OrderTax: { id_number: isCompany ? invoice.id_number : '', title: '', post_id: '', city: '', area: '' },
    InvoiceMark,
    InvoiceCarrierType,
    ...(kind === invoiceKind.donation && { npoban: invoice.npoban }),
    ...(kind === invoiceKind.carrier && { carrier_id: invoice.carrier_id }),
  }
}

/** The message for an error code that the invoice has caused, or undefined for any other. */
export function invoiceFailureText(code: number | null, kind: InvoiceKind) {
  if (code === 401003) return t('ServiceCheckout.SetOrderInvalidPhone')
  if (code !== 500004 || (kind !== invoiceKind.donation && kind !== invoiceKind.carrier)) return undefined
  const alertText = t(
    kind === invoiceKind.donation ? 'ServiceCheckout.SetOrderDonate' : 'ServiceCheckout.SetOrderCarrier',
  )
  return t('ServiceCheckout.SetOrderInvoiceError', { alertText })
}
