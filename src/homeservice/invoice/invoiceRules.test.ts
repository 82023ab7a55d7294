/*
 * Checks the invoice rules without any form: cleaning a barcode, building order fields for each
 * kind, laying saved settings over an empty invoice, and choosing an error message. One invoice
 * with every kind filled in serves several tests.
 */
import { expect, it } from 'vitest'
import {
  cleanCarrier,
  emptyInvoice,
  invoiceFailureText,
  invoiceFormatErrors,
  invoiceOrderFields,
  withSavedSettings,
  type Invoice,
} from './invoiceRules'

/**
 * All kinds hold values, so a value leaking into another kind's order would show. The personal
 * address has a full-width letter and outer spaces, which must be cleaned before sending.
 */
const filled: Invoice = {
  invoiceSelect: 1,
  personalMail: ' ｍe@example.com ',
  companyMail: 'firm@example.com',
  id_number: '12345675',
  npoban: '0303',
  carrier_id: '/ABC+123',
}

// The slash is added before the cut to eight, so ten letters keep only seven. Blank input stays
// empty and gets no slash.
it.each([
  ['ab cd', '/ABCD'],
  ['abcdefghij', '/ABCDEFG'],
  [' /abc 1234 ', '/ABC1234'],
  [' ', ''],
])('normalises the barcode %j to %j', (typed, code) => expect(cleanCarrier(typed)).toBe(code))

it.each([
  [1, { InvoiceMark: 1, InvoiceCarrierType: 2, mail: 'me@example.com' }, ''],
  [2, { InvoiceMark: 1, InvoiceCarrierType: 1, mail: 'firm@example.com' }, '12345675'],
  [3, { InvoiceMark: 2, InvoiceCarrierType: 1, mail: '', npoban: '0303' }, ''],
  [4, { InvoiceMark: 1, InvoiceCarrierType: 3, mail: '', carrier_id: '/ABC+123' }, ''],
] as const)('kind %d sends only its own values', (invoiceSelect, fields, id_number) => {
  const invoice = { ...filled, invoiceSelect }
  expect(invoiceFormatErrors(invoice)).toEqual([])
  expect(invoiceOrderFields(invoice)).toEqual({
    ...fields,
    OrderTax: { id_number, title: '', post_id: '', city: '', area: '' },
  })
})

it("starts from the saved settings, and from the member's e-mail where they have none", () => {
  const saved = {
    Personal: null,
    Company: { Email: 'firm@example.com', TaxIDNumber: '12345675' },
    Donate: null,
    Carrier: null,
  }
  // The donation code is not in the saved settings; it comes from the empty invoice, which takes
  // the first donation unit.
  expect(withSavedSettings(emptyInvoice(), { ...saved, DefaultInvoiceType: 2 }, 'me@example.com')).toEqual({
    ...filled,
    invoiceSelect: 2,
    personalMail: 'me@example.com',
    npoban: '52020',
    carrier_id: '',
  })
})

it("blames the ministry's outage only on the kinds that depend on it", () => {
  expect(invoiceFailureText(500004, 3)).toContain('使用捐贈發票可能')
  expect(invoiceFailureText(500004, 4)).toContain('使用手機條碼載具可能')
  expect(invoiceFailureText(500004, 1)).toBeUndefined()
})
