/*
 * Checks the rules of the invoice forms as plain functions on settings and form values, without a
 * page. The fixtures build on each other: no way saved, only the barcode, then the barcode with a
 * personal address, where the barcode stays the default.
 */
import { expect, it } from 'vitest'
import type { InvoiceSettings } from '@/backend/store/session'
import { canClear, firstError, initialForm, invoiceWays, isComplete, isEdited, normalizeBarcode } from './invoiceWays'

const { invoicePersonal: personal, invoiceCompanyTaxID: company, invoiceMobileBarcode: barcode } = invoiceWays
const none: InvoiceSettings = { DefaultInvoiceType: null, Personal: null, Company: null, Donate: null, Carrier: null }
const onlyBarcode: InvoiceSettings = { ...none, DefaultInvoiceType: 4, Carrier: { Code: '/ABC+123' } }
const both = { ...onlyBarcode, Personal: { Email: 'old@example.com' } }
const mail = 'me@example.com'

// The result has one leading slash, capitals, and at most seven characters after the slash.
it.each([
  ['', '/'],
  ['a', '/A'],
  ['abcd1234', '/ABCD123'],
  ['/abcd12345', '/ABCD123'],
  ['//abcd123', '/ABCD123'], // typed whole after the slash that stays
])('normalises the barcode "%s"', (typed, text) => expect(normalizeBarcode(typed)).toBe(text))

it('makes the first way the default, and a later one not', () => {
  expect(initialForm(personal, none, mail)).toMatchObject({ Email: mail, IsDefault: true })
  expect(initialForm(personal, both, mail)).toMatchObject({ Email: 'old@example.com', IsDefault: false })
})

// Completeness and validity are separate: "me@" fills its field, so the form is complete but still
// has an error. Seven digits leave it incomplete. 04595257 passes while 04595258 fails, so the tax
// number is checked for more than its length.
it.each([
  [company, { Email: '' }, false, 'General.DataValidEmpty'],
  [company, { Email: 'me@', TaxIDNumber: '04595257' }, true, 'General.EmailValidError'],
  [company, { TaxIDNumber: '0459525' }, false, 'InvoiceCompanyTaxID.CompanyTaxIDValidError'],
  [company, { TaxIDNumber: '04595258' }, true, 'InvoiceCompanyTaxID.CompanyTaxIDValidError'],
  [company, { TaxIDNumber: '04595257' }, true, undefined],
  [barcode, { Code: '/ABC/123' }, true, 'InvoiceMobileBarcode.MobileBarcodeValidError'],
])('checks form %#', (way, typed, complete, error) => {
  const form = { ...initialForm(way, none, mail), ...typed }
  expect([isComplete(way, form), firstError(way, form)?.error]).toEqual([complete, error])
})

// Edits are measured against the initial form, not against the saved settings. The prefilled
// address is thus no edit, although nothing has been saved yet.
it.each([
  ["the member's prefilled address", none, {}, false],
  ['an emptied field', both, { Email: '' }, true],
  ['a new default', both, { IsDefault: true }, true],
])('counts %s as an edit or not', (_, settings, change, edited) => {
  const initial = initialForm(personal, settings, mail)
  expect(isEdited(personal, { ...initial, ...change }, initial)).toBe(edited)
})

// With both ways saved, the barcode is the default and has to stay while the personal one exists.
// The personal one isn't the default, so it can go.
it('clears the default only when it is the last way', () => {
  expect([canClear(barcode, onlyBarcode), canClear(barcode, both), canClear(personal, both)]).toEqual([
    true,
    false,
    true,
  ])
})
