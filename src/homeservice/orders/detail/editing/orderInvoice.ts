import { isSameContent } from '@/base/data'
import type { Id } from '@/backend/http'
import type { OrderDetail } from '@/backend/records/orders'
import type { InvoiceSettings } from '@/backend/store/session'
import {
  cleanMail,
  emptyInvoice,
  invoiceKind,
  invoiceKindOf,
  invoiceOrderFields,
  withSavedSettings,
  type Invoice,
} from '../../../invoice/invoiceRules'

export type InvoicedOrder = Pick<
  OrderDetail['CustomerOrders'],
  'invoice_mark_id' | 'carrier_type_id' | 'mail' | 'OrderTax' | 'npoban' | 'carrier_id'
>

/** The order's invoice. The fields of the other kinds are filled with the member's saved settings. */
export function invoiceOfOrder(order: InvoicedOrder, saved: InvoiceSettings | null): Invoice {
  const invoiceSelect = invoiceKindOf(order.invoice_mark_id, order.carrier_type_id)
  const invoice = { ...withSavedSettings(emptyInvoice(), saved), invoiceSelect }
  const mail = cleanMail(order.mail || '')
  if (invoiceSelect === invoiceKind.personal) return { ...invoice, personalMail: mail }
  if (invoiceSelect === invoiceKind.company)
    return { ...invoice, companyMail: mail, id_number: order.OrderTax?.id_number ?? '' }
  if (invoiceSelect === invoiceKind.donation) return { ...invoice, npoban: order.npoban || invoice.npoban }
  if (invoiceSelect === invoiceKind.carrier) return { ...invoice, carrier_id: order.carrier_id || '' }
  return invoice
}

/** The invoice in the fields of an order, which `invoiceOfOrder` reads. */
export function invoiceAsOrdered(invoice: Invoice) {
  const { InvoiceMark, InvoiceCarrierType, npoban = '', carrier_id = '', ...fields } = invoiceOrderFields(invoice)
  return { ...fields, invoice_mark_id: InvoiceMark, carrier_type_id: InvoiceCarrierType, npoban, carrier_id }
}

/** Compares only what belongs to the chosen kind. */
export const isInvoiceChanged = (before: Invoice, after: Invoice) =>
  !isSameContent(invoiceAsOrdered(before), invoiceAsOrdered(after))

/** Unlike a new order, a changed one takes the e-mail address as its carrier. */
export function invoiceChange(order_id: Id, invoice: Invoice) {
  const { invoiceSelect } = invoice
  const { InvoiceMark, InvoiceCarrierType, mail, carrier_id = mail } = invoiceOrderFields(invoice)
  return {
    order_id,
    invoice_mark_id: InvoiceMark,
    carrier_type_id: InvoiceCarrierType,
    carrier_id,
    ...(invoiceSelect === invoiceKind.personal && { city: '', area: '' }),
    ...(invoiceSelect === invoiceKind.company && { id_number: invoice.id_number }),
    ...(invoiceSelect === invoiceKind.donation && { npoban: invoice.npoban }),
  }
}
