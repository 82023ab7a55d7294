import { apiRequest } from '../hosts'
import { useAppStore } from '../store/appStore'
import type { InvoiceSettings } from '../store/session'

const { member } = apiRequest

/** Loads the member's e-invoice settings into the store. */
export async function invoiceList() {
  const answer = await member.get<InvoiceSettings>('/Invoice/List')
  useAppStore().invoiceInfo = answer.Data
  return answer
}

// POST adds an e-invoice setting, PUT changes it.
interface Personal {
  Email: string
  IsDefault: boolean
}
export const postInvoicePersonal = (body: Personal) => member.post('/Invoice/Personal', body)
export const putInvoicePersonal = (body: Personal) => member.put('/Invoice/Personal', body)
export const deleteInvoicePersonal = () => member.delete('/Invoice/Personal')

interface Company extends Personal {
  TaxIDNumber: string
}
export const postInvoiceCompany = (body: Company) => member.post('/Invoice/Company', body)
export const putInvoiceCompany = (body: Company) => member.put('/Invoice/Company', body)
export const deleteInvoiceCompany = () => member.delete('/Invoice/Company')

interface Donation {
  Npoban: string
  IsDefault: boolean
}
export const postInvoiceDonate = (body: Donation) => member.post('/Invoice/Donate', body)
export const putInvoiceDonate = (body: Donation) => member.put('/Invoice/Donate', body)
export const deleteInvoiceDonate = () => member.delete('/Invoice/Donate')

interface Carrier {
  /** The mobile barcode of the national e-invoice platform: "/" and seven characters. */
  Code: string
  IsDefault: boolean
}
interface CarrierCheck {
  /** 2: stored, but the national platform could not check it. */
  Status: number
}
/** The national platform checks the barcode, which can take long. */
const checked = { timeout: 65_000 }
export const postInvoiceCarrier = (body: Carrier) => member.post<CarrierCheck>('/Invoice/Carrier', body, checked)
export const putInvoiceCarrier = (body: Carrier) => member.put<CarrierCheck>('/Invoice/Carrier', body, checked)
export const deleteInvoiceCarrier = () => member.delete('/Invoice/Carrier')
