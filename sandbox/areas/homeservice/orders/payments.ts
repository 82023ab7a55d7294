import { randomUUID } from 'node:crypto'
import type { SavedCard } from '../../../../src/backend/endpoints/account.ts'
import { defineData } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { amountToPay, findOrderByHash, markPaid, requireUnpaid } from '../../../world/orders.ts'
import type { World } from '../../../world/world.ts'

/** While it is on, no payment request or wallet code is issued, and no saved card or Google Pay token is charged. */
export const paymentOutageIn = defineData(() => ({ isOn: false }))

// prettier-ignore
export const savedCardsIn = defineData((): (SavedCard & { member: string; isExpired?: boolean })[] => [
  { member: 'yijun', guid: 'c0a1', isDefault: false, cardAssociation: 'Mastercard', issueBank: '青禾商業銀行', lastFour: '0069', isExpired: true },
  { member: 'yijun', guid: 'c0a2', isDefault: true, cardAssociation: 'Visa', issueBank: '晴川銀行', lastFour: '4242' },
  { member: 'meiling', guid: 'c0a3', isDefault: false, cardAssociation: 'Unknown', issueBank: '河岸信用合作社', lastFour: '3355' },
])

/** Card charges that wait for the bank's verification, by their id. */
const chargesIn = defineData(() => new Map<string, { hashCode: string; returnAddress: string }>())

/** The payment buttons on the storefront's start page have no order behind them. */
const demoPayment = { hashCode: 'sandbox-order', amount: 1680 }

/** Returns the amount that was charged. `shownAmount` is what the buyer agreed to in the phone's payment sheet. */
export function pay(world: World, hashCode: string, shownAmount?: number) {
  if (hashCode === demoPayment.hashCode) return demoPayment.amount
  const order = findOrderByHash(world, hashCode)
  const due = amountToPay(order)
  markPaid(order, shownAmount ?? order.paymentRequest?.amount)
  return due
}

function requirePayable(world: World, hashCode: string) {
  if (paymentOutageIn(world).isOn) throw new Refusal(500000, '金流系統暫停服務')
  if (hashCode !== demoPayment.hashCode) requireUnpaid(findOrderByHash(world, hashCode))
}

export function payByPrime({ world, text }: Request) {
  const [token, shownAmount] = text('Prime').split(':')
  if (token !== 'prime-accepted') throw new Refusal(400000, '銀行拒絕了這筆交易')
  requirePayable(world, text('HashCode'))
  return { Amount: pay(world, text('HashCode'), Number(shownAmount)) }
}

/** The bank's page has a status parameter of its own, which says nothing about the payment. */
export function startCharge({ world, text, header }: Request) {
  const origin = `http://${header('host')}`
  const [hashCode, returnAddress] = [text('HashCode'), text('FrontendRedirectUrl')]
  if (!returnAddress.startsWith(`${origin}/hosts/storefront/payment/`)) throw new Refusal(400000, '導回網址不正確')
  requirePayable(world, hashCode)
  const id = randomUUID()
  chargesIn(world).set(id, { hashCode, returnAddress })
  return { PaymentUrl: `${origin}/hosts/card-bank/verify?charge=${id}&auth_status=0` }
}

export function chargeSavedCard(request: Request) {
  const { world, device, text } = request
  const card = savedCardsIn(world).find(({ guid, member }) => guid === text('CardGuid') && member === device.member)
  if (!card) throw new Refusal(404000, '找不到這張信用卡')
  if (card.isExpired) throw new Refusal(400000, '信用卡已過期')
  return startCharge(request)
}

export const bankCode = '123456'

export function verifyCharge({ world, text }: Request) {
  const charge = chargesIn(world).get(text('Charge'))
  if (!charge) throw new Refusal(404000, '這筆交易已經失效')
  chargesIn(world).delete(text('Charge'))
  const isVerified = text('Code') === bankCode
  if (isVerified) pay(world, charge.hashCode)
  const next = new URL(charge.returnAddress)
  next.searchParams.set('status', isVerified ? '0' : '1')
  return { Next: next.href }
}

const walletScheme = 'TWQRP://dovrin/'

export function createWalletCode({ world, text }: Request) {
  requirePayable(world, text('HashCode'))
  return { QRCode: walletScheme + text('HashCode') }
}

export const payByWalletCode = ({ world, text }: Request) => pay(world, text('qrCode').replace(walletScheme, ''))
