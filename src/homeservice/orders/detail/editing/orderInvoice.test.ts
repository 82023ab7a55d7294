/*
 * Checks that an order's invoice survives the way into the editor and out again as a change
 * request, and that an edit counts as a change only if it touches the chosen kind. `order` builds
 * the few fields that matter, `invoiceOfOrder` turns them into an editor's invoice, and the result
 * goes to `invoiceChange` or `isInvoiceChanged`. `saved` stands for the member's settings, which
 * must not replace what the order itself says.
 */
import { expect, it } from 'vitest'
import type { InvoiceSettings } from '@/backend/store/session'
import { invoiceChange, invoiceOfOrder, isInvoiceChanged, type InvoicedOrder } from './orderInvoice'

const order = (invoice_mark_id: number, carrier_type_id: number, fields: Partial<InvoicedOrder> = {}) => ({
  invoice_mark_id,
  carrier_type_id,
  mail: '',
  OrderTax: null,
  npoban: '',
  carrier_id: '',
  ...fields,
})

/**
 * These values differ from those of the orders below, so a saved one that got through would show
 * in the result.
 */
const saved = {
  DefaultInvoiceType: 4,
  Personal: { Email: 'saved@example.com' },
  Company: null,
  Donate: null,
  Carrier: { Code: '/SAVED12' },
} as InvoiceSettings

// An e-mail address goes out trimmed and as `carrier_id`, while a donation leaves that field
// empty.
it.each([
  [order(1, 2, { mail: ' me@example.com ' }), { carrier_id: 'me@example.com', city: '', area: '' }],
  [
    order(1, 1, { mail: 'firm@example.com', OrderTax: { id_number: '04595257' } }),
    { carrier_id: 'firm@example.com', id_number: '04595257' },
  ],
  [order(2, 1, { npoban: '05178' }), { carrier_id: '', npoban: '05178' }],
  [order(1, 3, { carrier_id: '/AB12345' }), { carrier_id: '/AB12345' }],
])('starts from the invoice of the order, whatever the member has saved: %j', (invoiced, fields) => {
  const { invoice_mark_id, carrier_type_id } = invoiced
  for (const settings of [saved, null])
    expect(invoiceChange(7, invoiceOfOrder(invoiced, settings))).toEqual({
      order_id: 7,
      invoice_mark_id,
      carrier_type_id,
      ...fields,
    })
})

it('knows no kind for an invoice on paper, and takes any choice for a change', () => {
  const invoice = invoiceOfOrder(order(3, 1), saved)
  // The kind stays the same here, and a typed address belongs to no kind that this invoice has.
  expect(isInvoiceChanged(invoice, { ...invoice, personalMail: 'typed' })).toBe(false)
  expect(isInvoiceChanged(invoice, { ...invoice, invoiceSelect: 1 })).toBe(true)
})

it('compares only the fields of the chosen kind', () => {
  const invoice = invoiceOfOrder(order(1, 3, { carrier_id: '/AB12345' }), saved)
  expect(isInvoiceChanged(invoice, { ...invoice, companyMail: 'other@example.com' })).toBe(false)
  expect(isInvoiceChanged(invoice, { ...invoice, carrier_id: '/AB12346' })).toBe(true)
})
