/*
 * Describes the ways of receiving an e-invoice as one table, and works out from a way's entry how
 * its form is filled, checked and compared. Stored settings become a form in initialForm,
 * isComplete and firstError test that form against `rules`, and isEdited compares it with the one
 * the page opened with. No state is kept here: the functions take settings and form as arguments,
 * and requests go out only through a way's `save` and `remove`.
 */
import { $checkCarrierFormat, $checkTaxIdNumber, $validateEmail } from '@/base/validators'
import {
  deleteInvoiceCarrier,
  deleteInvoiceCompany,
  deleteInvoiceDonate,
  deleteInvoicePersonal,
  postInvoiceCarrier,
  postInvoiceCompany,
  postInvoiceDonate,
  postInvoicePersonal,
  putInvoiceCarrier,
  putInvoiceCompany,
  putInvoiceDonate,
  putInvoicePersonal,
} from '@/backend/endpoints/invoices'
import type { ApiResponse } from '@/backend/http'
import type { InvoiceSettings } from '@/backend/store/session'
import type { KeyOf } from '@/i18n/messages'
import type { t } from './texts'

type FieldName = 'Email' | 'TaxIDNumber' | 'NPOBAN' | 'Code'
/**
 * Holds all the fields whichever way is open. A new donation form has the member's address in
 * Email, for example, but fields outside the way's own list are neither checked nor sent.
 */
export type InvoiceForm = Record<FieldName, string> & { IsDefault: boolean }

/** A way of receiving e-invoices. */
export interface InvoiceWay {
  /** Its value of `DefaultInvoiceType`. */
  type: 1 | 2 | 3 | 4
  /**
   * The key of this way's record in the settings. An empty record there means that the way isn't
   * stored.
   */
  record: Exclude<keyof InvoiceSettings, 'DefaultInvoiceType'>
  title: KeyOf<typeof t>
  note: KeyOf<typeof t>
  /**
   * The order counts: firstError reports the first of these that fails.
   */
  fields: FieldName[]
  /**
   * `isStored` decides between changing the record with PUT and creating it with POST, so it must
   * reflect what the back end holds.
   */
  save: (form: InvoiceForm, isStored: boolean) => Promise<ApiResponse<unknown>>
  remove: () => Promise<ApiResponse<unknown>>
}

/** By the name of their page. */
export const invoiceWays = {
  invoicePersonal: {
    type: 1,
    record: 'Personal',
    title: 'InvoiceSetting.InvoicePersonal',
    note: 'InvoicePersonal.Note1',
    fields: ['Email'],
    save: ({ Email, IsDefault }, isStored) =>
      (isStored ? putInvoicePersonal : postInvoicePersonal)({ Email, IsDefault }),
    remove: deleteInvoicePersonal,
  },
  invoiceCompanyTaxID: {
    type: 2,
    record: 'Company',
    title: 'InvoiceSetting.InvoiceCompanyTaxID',
    note: 'InvoiceCompanyTaxID.Note1',
    fields: ['Email', 'TaxIDNumber'],
    save: ({ Email, TaxIDNumber, IsDefault }, isStored) =>
      (isStored ? putInvoiceCompany : postInvoiceCompany)({ Email, TaxIDNumber, IsDefault }),
    remove: deleteInvoiceCompany,
  },
  invoiceDonate: {
    type: 3,
    record: 'Donate',
    title: 'InvoiceSetting.InvoiceDonate',
    note: 'InvoiceDonate.Note1',
    fields: ['NPOBAN'],
    // The request spells the key `Npoban`, while the form and the stored record use `NPOBAN`;
    // hence the renaming.
    save: ({ NPOBAN: Npoban, IsDefault }, isStored) =>
      (isStored ? putInvoiceDonate : postInvoiceDonate)({ Npoban, IsDefault }),
    remove: deleteInvoiceDonate,
  },
  invoiceMobileBarcode: {
    type: 4,
    record: 'Carrier',
    title: 'InvoiceSetting.InvoiceMobileBarcode',
    note: 'InvoiceMobileBarcode.Note1',
    fields: ['Code'],
    save: ({ Code, IsDefault }, isStored) => (isStored ? putInvoiceCarrier : postInvoiceCarrier)({ Code, IsDefault }),
    remove: deleteInvoiceCarrier,
  },
} satisfies Record<string, InvoiceWay>

/**
 * `satisfies` keeps the literal keys of the table, so this is a union of the page names and not
 * just `string`.
 */
export type InvoicePage = keyof typeof invoiceWays

export const fieldLabels = {
  Email: 'General.Email',
  TaxIDNumber: 'InvoiceCompanyTaxID.CompanyTaxID',
  NPOBAN: 'InvoiceDonate.DonateUnit',
  Code: 'InvoiceMobileBarcode.Carrier',
} as const satisfies Record<FieldName, KeyOf<typeof t>>

/**
 * `length` is used by isComplete alone, `isValid` and `error` by firstError. A field without a
 * rule, such as NPOBAN, only has to be filled in.
 */
const rules: Record<FieldName, { length?: number; isValid?: (text: string) => boolean; error?: KeyOf<typeof t> }> = {
  Email: { isValid: $validateEmail, error: 'General.EmailValidError' },
  TaxIDNumber: { length: 8, isValid: $checkTaxIdNumber, error: 'InvoiceCompanyTaxID.CompanyTaxIDValidError' },
  NPOBAN: {},
  Code: { length: 8, isValid: $checkCarrierFormat, error: 'InvoiceMobileBarcode.MobileBarcodeValidError' },
}

/** The form as the page opens. The first way ever saved becomes the default. */
export function initialForm(way: InvoiceWay, settings: InvoiceSettings, memberEmail: string): InvoiceForm {
  // The member's address replaces a missing record, not a missing Email: a stored record whose
  // Email is null opens with an empty field.
  const stored: Partial<Record<FieldName, string | null>> = settings[way.record] ?? { Email: memberEmail }
  return {
    Email: stored.Email ?? '',
    TaxIDNumber: stored.TaxIDNumber ?? '',
    NPOBAN: stored.NPOBAN ?? '',
    Code: stored.Code ?? '',
    IsDefault: !settings.DefaultInvoiceType || settings.DefaultInvoiceType === way.type,
  }
}

/**
 * Tests length, not format. A tax number of 7 characters is incomplete, as 7 is not 8; a field
 * without a set length is compared with its own and needs only to be non-empty.
 */
export const isComplete = (way: InvoiceWay, form: InvoiceForm) =>
  way.fields.every((name) => form[name] !== '' && form[name].length === (rules[name].length ?? form[name].length))

/** The first invalid field, with the key of its error message. */
export function firstError(way: InvoiceWay, form: InvoiceForm) {
  for (const name of way.fields) {
    const { isValid, error } = rules[name]
    // Comes before the format check, so that an empty address is reported as missing and not as
    // malformed.
    if (!form[name]) return { name, error: 'General.DataValidEmpty' as const }
    // A rule with an `error` but no `isValid` would reject whatever is typed, so the two belong
    // together.
    if (error && !isValid?.(form[name])) return { name, error }
  }
  return undefined
}

/** Whether leaving would lose something. The default switch alone counts only if there is something to save with it. */
export const isEdited = (way: InvoiceWay, form: InvoiceForm, initial: InvoiceForm) =>
  way.fields.some((name) => form[name] !== initial[name]) ||
  (form.IsDefault !== initial.IsDefault && isComplete(way, form))

/** The default can be cleared only if it is the last stored way. */
export const canClear = (way: InvoiceWay, settings: InvoiceSettings) =>
  settings.DefaultInvoiceType !== way.type ||
  Object.values(invoiceWays).every(({ record }) => record === way.record || !settings[record])

/** A mobile barcode is a slash and seven characters in upper case. */
export const normalizeBarcode = (text: string) => `/${text.replace(/^\/+/, '')}`.slice(0, 8).toUpperCase()
