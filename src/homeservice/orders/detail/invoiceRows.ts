/*
 * Describes an order's invoice as labelled rows. The first row names the kind, and personal and
 * company invoices add a second with the e-mail address.
 */
import { donationUnits } from '@/settings/invoices/donationUnits'
import type { InvoicedOrder } from './editing/orderInvoice'
import { t } from './texts'

interface Row {
  label: string
  value: string
}

/** The kind of an order's invoice and where it is sent; empty for a kind that isn't known. */
export function invoiceRows(order: InvoicedOrder): Row[] {
  const { mail, npoban, carrier_id, OrderTax } = order
  const kind = (value: string) => ({ label: t('ServiceOrderDetail.InvoiceAreaInvoiceType'), value })
  // Undefined for a code that isn't in the list; the donation row then filters it out and shows
  // its title without a trailing slash.
  const unit = donationUnits.find(({ NPOBAN }) => NPOBAN === npoban)?.unitName
  // Neither number is enough alone: carrier type 1 is a company invoice with mark 1, a donation
  // with mark 2 and a paper invoice with mark 3.
  switch (`${order.invoice_mark_id},${order.carrier_type_id}`) {
    case '1,2':
      return [
        kind(t('ServiceOrderDetail.InvoiceAreaPersonalTitle')),
        { label: t('ServiceOrderDetail.InvoiceAreaPersonalEmail'), value: mail || '-' },
      ]
    case '1,1':
      return [
        kind(`${t('ServiceOrderDetail.InvoiceAreaTaxNumberTitle')} / ${OrderTax?.id_number ?? '-'}`),
        { label: t('ServiceOrderDetail.InvoiceAreaTaxNumberEmail'), value: mail || '-' },
      ]
    case '2,1':
      return [kind([t('ServiceOrderDetail.InvoiceAreaDonateTitle'), unit].filter(Boolean).join(' / '))]
    case '1,3':
      return [kind(t('ServiceOrderDetail.InvoiceAreaCarrierTitle') + (carrier_id || ''))]
    case '3,1':
      return [kind(t('ServiceOrderDetail.InvoiceAreaPersonalPaperTitle'))]
    default:
      return []
  }
}
