import { ecRequest } from '../hosts'
import { url, type Id } from '../http'

const { device } = ecRequest

/** Creates the payment request for an order. Nothing is charged yet. */
export const orderPaySend = (body: { OrderId: Id }) => device.post('/Order/PaySend', body, { retryable: true })

/** Its `HashCode` identifies it when paying. */
export interface PaymentRequest {
  OrderId: number
  OrderSn: string
  HashCode: string
}

/** The first entry is the one to pay. */
export const orderGetOrderPaySend = (query: { OrderId: Id }) =>
  device.get<PaymentRequest[]>('/Order/GetOrderPaySend', query)

/** Pays by a card; `Prime` is the token that the card plugin gives for it. */
export const orderAppPayment = (body: { HashCode: string; Prime: string }) =>
  device.post<{ Amount: number }>('/v2/Order/AppPayment', body, { failsLate: true })

/** Pays by a saved card, on the page at `PaymentUrl`. */
export const orderPaymentByCardToken = (body: { CardGuid: string; HashCode: string; FrontendRedirectUrl: string }) =>
  device.post<{ PaymentUrl: string }>('/v2/Order/PaymentByCardToken', body, { failsLate: true })

interface WalletPayment {
  HashCode: string
  OnlineTrading: string
  StoreConfirmUrl: string
}
export const paymentFamilyMartPlusPayCreateBankQrcode = (body: WalletPayment) =>
  device.post<{ QRCode: string }>('/Payment/FamilyMartPlusPay/CreateBankQrcode', body, {
    retryable: true,
    timeout: 60_000,
  })

/** Whether to show a warning before a card payment. */
export const paymentTappayAlertRecordCheckIsOpen = () => device.get<boolean>('/Payment/TappayAlertRecord/CheckIsOpen')

/** Processes a paid order of goods again, so that it gets its shipping date. */
export const productModeOrderRetryPaidEvent = (body: { OrderId: Id }) =>
  device.post(url`/v2/ProductModeOrder/${body.OrderId}/RetryPaidEvent`, body, { retryable: true })
