/*
 * Checks the values of the invoice rows, above all for gaps: a null barcode adds nothing to its
 * title, an unknown donation code names no unit, and a missing tax number becomes a dash.
 */
import { expect, it } from 'vitest'
import type { CustomerOrder } from '@/backend/records/orders'
import { invoiceRows } from './invoiceRows'

it.each([
  [{ invoice_mark_id: 1, carrier_type_id: 3, carrier_id: '/AB12345' }, ['手機條碼載具/AB12345']],
  [{ invoice_mark_id: 1, carrier_type_id: 3, carrier_id: null }, ['手機條碼載具']],
  [{ invoice_mark_id: 2, carrier_type_id: 1, npoban: 'unknown' }, ['捐贈發票']],
  [{ invoice_mark_id: 1, carrier_type_id: 1, mail: '', OrderTax: null }, ['公司統一編號 / -', '-']],
])('describes the invoice %j', (order, values) =>
  expect(invoiceRows(order as unknown as CustomerOrder).map(({ value }) => value)).toEqual(values),
)
