/*
 * Connects the ways to pay an order: the app's own card and wallet routes, the storefront's
 * cashier pages and the bank page that verifies a card. The payments themselves are made by
 * payments.ts, while the code here describes orders, lists and binds cards, and offers the
 * sandbox's actions. App routes mostly know the member from the request's scheme; the storefront's
 * lists send a DeviceCode in the body instead, which visitorOf turns into a member. A cashier page
 * finds its order by the hash of a payment request, so that request must have been made first.
 */
import { randomUUID } from 'node:crypto'
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { site } from '../../../site.ts'
import { amountToPay, findOrderByHash, isCancelled, ordersIn, type Order } from '../../../world/orders.ts'
import { findService } from '../../../world/services.ts'
import { findDevice, minuteText } from '../../../world/world.ts'
import { orderPhotos } from './orderPhotos.ts'
import {
  bankCode,
  chargeSavedCard,
  createWalletCode,
  pay,
  payByPrime,
  paymentOutageIn,
  savedCardsIn,
  startCharge,
  verifyCharge,
} from './payments.ts'

/**
 * The first match wins: a cancelled order shows as cancelled even if it was paid, and an extra
 * amount due hides the earlier payment.
 */
function paymentState(order: Order) {
  const { cost, paidAt, refundedAmount, extraDue } = order
  if (isCancelled(order)) return '已取消'
  if (extraDue) return '待補款'
  if (paidAt) return '已付款'
  if (refundedAmount) return '退款中'
  return cost > 0 ? '未付款' : '不需付款'
}

/**
 * Joins id, hash and serial number with dashes. It is null without a payment request, when nothing
 * is left to pay, or after cancelling, so the page has no cashier to lead to.
 */
function cashierKey(order: Order) {
  const { id, sn, paymentRequest } = order
  return paymentRequest && amountToPay(order) > 0 && !isCancelled(order)
    ? `${id}-${paymentRequest.hashCode}-${sn}`
    : null
}

/** An order as the storefront's own pages show it. */
const describe = (order: Order, fileUrl: Request['fileUrl']) => ({
  Key: `${order.id}-${order.sn}`,
  Sn: order.sn,
  Title: findService(order.serviceId).title,
  CreatedAt: minuteText(order.createdAt),
  Lines: order.lines,
  Discount: order.subtotal - order.cost,
  Cost: order.cost,
  Due: amountToPay(order),
  State: paymentState(order),
  Photos: orderPhotos(order, fileUrl).map(({ Uri }) => Uri),
  Cashier: cashierKey(order),
})

/**
 * An unknown device and a device on which nobody is signed in are refused alike. Callers can rely
 * on getting a member.
 */
function visitorOf({ world, text }: Request) {
  const member = findDevice(world, text('DeviceCode'))?.member
  if (!member) throw new Refusal(401000, '請先登入')
  return member
}

function listOrders(request: Request) {
  const { world, fileUrl } = request
  const member = visitorOf(request)
  // The filter makes a new array, so sorting it doesn't change the order in the world.
  return ordersIn(world)
    .filter(({ memberId }) => memberId === member)
    .sort((a, b) => b.createdAt - a.createdAt)
    .map((order) => describe(order, fileUrl))
}

/**
 * Returns the stored entries themselves and not copies, including the member; bindCard uses the
 * same list to look for duplicates.
 */
function listCards(request: Request) {
  const member = visitorOf(request)
  return savedCardsIn(request.world).filter((card) => card.member === member)
}

function bindCard(request: Request) {
  // Only these digits of the number are kept. They also serve as the card's identity in the check
  // below and in the action that removes a card.
  const lastFour = request.text('Number').slice(-4)
  // Compares with this member's cards alone, so two members may have cards with the same last
  // digits. listCards also refuses a visitor who isn't signed in, before anything is stored.
  if (listCards(request).some((card) => card.lastFour === lastFour)) throw new Refusal(400000, '這張信用卡已經綁定')
  const card = { guid: randomUUID(), isDefault: false, cardAssociation: 'Mastercard', issueBank: '河岸銀行', lastFour }
  // The guid made above is what identifies the card to the app later; the member is added so that
  // the lists can be filtered.
  savedCardsIn(request.world).push({ member: visitorOf(request), ...card })
}

const scheme = 'DeviceToken'
/**
 * The field type that the payment routes share, named like the field so that it can be written in
 * shorthand.
 */
const HashCode = 'text'

export default {
  title: '到府服務：付款',
  hosts: {
    'card-bank': site(`${import.meta.dirname}/card-bank.html`, '信用卡 3D 驗證', [
      { method: 'POST', path: '/Verify', body: { Charge: 'text', Code: 'text' }, answer: verifyCharge },
    ]),
  },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/v3/Pay/Cards',
        scheme: 'CommunityUserToken',
        // Picks the fields one by one so that the member stored with each card isn't sent along.
        answer: ({ world, member }) => ({
          cards: savedCardsIn(world)
            .filter((card) => card.member === member.id)
            .map(({ guid, isDefault, cardAssociation, issueBank, lastFour }) => ({
              guid,
              isDefault,
              cardAssociation,
              issueBank,
              lastFour,
            })),
        }),
      },
    ],
    ecommerce: [
      { method: 'POST', path: '/v2/Order/AppPayment', scheme, body: { HashCode, Prime: 'text' }, answer: payByPrime },
      {
        method: 'POST',
        path: '/v2/Order/PaymentByCardToken',
        scheme,
        body: { CardGuid: 'text', HashCode, FrontendRedirectUrl: 'text' },
        answer: chargeSavedCard,
      },
      {
        method: 'POST',
        path: '/Payment/FamilyMartPlusPay/CreateBankQrcode',
        scheme,
        body: { HashCode, OnlineTrading: 'text', StoreConfirmUrl: 'text?' },
        answer: createWalletCode,
      },
    ],
    storefront: [
      { method: 'POST', path: '/Orders', body: { DeviceCode: 'text' }, answer: listOrders },
      { method: 'POST', path: '/Cards', body: { DeviceCode: 'text' }, answer: listCards },
      { method: 'POST', path: '/BindCard', body: { DeviceCode: 'text', Number: 'text' }, answer: bindCard },
      {
        method: 'POST',
        path: '/PaymentRequest',
        body: { HashCode },
        // The hash alone leads to the order, so the cashier page needs no DeviceCode.
        answer: ({ world, text, fileUrl }) => describe(findOrderByHash(world, text('HashCode')), fileUrl),
      },
      { method: 'POST', path: '/Pay', body: { HashCode }, answer: ({ world, text }) => pay(world, text('HashCode')) },
      { method: 'POST', path: '/Charge', body: { HashCode, FrontendRedirectUrl: 'text' }, answer: startCharge },
    ],
  },
  codes: () => [
    { code: bankCode, about: '信用卡 3D 驗證的密碼；其他密碼會讓付款失敗' },
    { code: '0069', about: '林怡君這張已綁定的信用卡過期了：會改到收銀台付款' },
  ],
  actions: {
    removeSavedCard: {
      title: '在網站上刪除一張已綁定的信用卡',
      inputs: {
        card: {
          label: '卡片',
          // Lists the cards of all members, with the last four digits as the value that run gets
          // back.
          options: (world) =>
            savedCardsIn(world).map(({ issueBank, lastFour }) => ({
              value: lastFour,
              label: `${issueBank} ${lastFour}`,
            })),
        },
      },
      run({ world, text }) {
        // Takes the first card with these digits, whoever it belongs to.
        const place = savedCardsIn(world).findIndex(({ lastFour }) => lastFour === text('card'))
        // Needed before the splice: findIndex gives -1 for a card that has gone, and splice(-1, 1)
        // would remove the last card in the list.
        if (place < 0) throw new Refusal(404000, '找不到這張信用卡')
        savedCardsIn(world).splice(place, 1)
        return '信用卡已經刪除，正在結帳的人會收到提醒。'
      },
    },
    togglePaymentOutage: {
      title: '金流系統暫停／恢復服務',
      // Flips the flag on the shared object, which createPaymentRequest in orders.area.ts reads
      // before it makes a request. The message depends on the new value, so it must be chosen
      // after the flip.
      run({ world }) {
        const outage = paymentOutageIn(world)
        outage.isOn = !outage.isOn
        return outage.isOn ? '金流系統暫停了：訂單仍會成立，但無法付款。' : '金流系統恢復了。'
      },
    },
  },
} satisfies Area
