/*
 * Checks the coupon rules and the stored list of hidden coupons against one fixed `now`, noon on 1
 * March 2026 in local time. `ticket` and `use` build plain records, and a case overrides only the
 * fields that matter to it. The cases on hiding work through the real `localStorage`, which is
 * emptied before each test, so neither a sign-in nor a hidden coupon carries over to the next one.
 */
import { beforeEach, expect, it } from 'vitest'
import type { TicketTransaction, UnusedTicket } from '@/backend/endpoints/tickets'
import { $setLocalStorage } from '@/base/storage'
import { clearTickets, sortClearTickets } from './clearedTickets'
import { filterTickets, getShowOrderSn, isReturned, sortHistoryList } from './ticketRules'

const day = 86_400_000
const now = new Date(2026, 2, 1, 12).getTime()
/**
 * `toISOString` prints UTC, so the offset is taken off first to make the digits those of the local
 * clock. At UTC+8 the offset is -480 minutes, and local noon prints as 12:00:00 rather than
 * 04:00:00.
 */
const textOf = (time: number) => {
  const local = new Date(time - new Date(time).getTimezoneOffset() * 60_000)
  return local.toISOString().slice(0, 19).replace('T', ' ')
}

const ticket = (TicketInstanceId: number, days: number, more: Partial<UnusedTicket> = {}): UnusedTicket => ({
  TicketId: 1,
  TicketInstanceId,
  TicketName: '',
  TicketType: 'Service',
  TicketStartDate: '',
  TicketValidDate: textOf(now + days * day),
  IsGift: false,
  Desc: '',
  ...more,
})
const idsOf = (tickets: UnusedTicket[]) => tickets.map(({ TicketInstanceId }) => TicketInstanceId)

it('sorts coupons into sections, each with the soonest to end first', () => {
  // Coupon 2 ends exactly 14 days from now and still counts as expiring; 3 ends one second later
  // and doesn't. Coupon 4 ends at this very moment, so it has expired. Coupon 6 has expired by its
  // `SpecialExpiration` alone and is sorted by it, 9 days ago, before 5. Coupon 7 is valid but not
  // for a service, so no section has it.
  const tickets = [
    ticket(1, 60),
    ticket(2, 14),
    ticket(3, 14 + 1 / 86_400),
    ticket(4, 0),
    ticket(5, -3, { TicketType: 'Market' }),
    ticket(6, 60, { SpecialExpiration: textOf(now - 9 * day) }),
    ticket(7, 60, { TicketType: 'Market' }),
  ]
  const { expiringList, serviceList, expiredList } = filterTickets(tickets, now)
  expect([expiringList, serviceList, expiredList].map(idsOf)).toEqual([[2], [3, 1], [6, 5, 4]])
})

const signIn = (a_uid: number) => $setLocalStorage('profileInfo', JSON.stringify({ pinfo: { a_uid } }))
beforeEach(() => localStorage.clear())

it('hides cleared coupons from the member who cleared them, until the host has dropped them too', () => {
  const expired = [ticket(1, -2), ticket(2, -40)]
  signIn(7)
  clearTickets(expired)
  expect(sortClearTickets([...expired, ticket(3, -1)], now).map((each) => each.TicketInstanceId)).toEqual([3])
  signIn(8)
  expect(sortClearTickets(expired, now)).toEqual(expired)
  // By then coupon 2 ended 40 + 50 = 90 days ago, which is no longer under the limit, so its entry
  // is dropped. Coupon 1, at 52 days, stays hidden.
  signIn(7)
  expect(idsOf(sortClearTickets(expired, now + 50 * day))).toEqual([2])
  expect(localStorage.getItem('clearTickets')).not.toContain('"TicketInstanceId":2')
})

it.each(['{"broken', '7', '[null]'])('shows all expired coupons when the record of hidden ones is %s', (record) => {
  localStorage.setItem('clearTickets', record)
  expect(sortClearTickets([ticket(1, -2)], now)).toHaveLength(1)
  clearTickets([ticket(1, -2)])
  expect(sortClearTickets([ticket(1, -2)], now)).toHaveLength(0)
})

const use = (more: Partial<TicketTransaction>): TicketTransaction => ({
  TicketType: 'Service',
  TicketName: '',
  ContractTypeShowName: '購物',
  ContractCreateDate: '2026-01-10 09:00:00',
  ...more,
})

it('lists the coupons spent on orders; a returned one counts from its return', () => {
  // The finished order counts from its creation on 10 January despite its later closing, the
  // cancelled one from 20 February, and the open one from 1 February.
  const closed = { ContractCloseDate: '2026-02-20 09:00:00' }
  const records = [
    use({ TicketName: 'finished', ...closed, CloseTypeShowName: '完成' }),
    use({ TicketName: 'cancelled', ...closed, CloseTypeShowName: '取消' }),
    use({ TicketName: 'open', ContractCreateDate: '2026-02-01 09:00:00' }),
    use({ TicketName: 'passed on', ContractTypeShowName: '轉贈' }),
  ]
  const history = sortHistoryList(records)
  expect(history.map(({ TicketName }) => TicketName)).toEqual(['cancelled', 'open', 'finished'])
  expect(history.map(isReturned)).toEqual([true, false, false])
})

it('names a taxi order by the number of the taxi partner', () => {
  const order = { orderSn: 'A1', PartnerOrderSn: 'TX1' }
  expect(getShowOrderSn(use({ ContractGroupJsonData: { ...order, PartnerSourceType: 2 } }))).toBe('TX1')
  expect(getShowOrderSn(use({ ContractGroupJsonData: order }))).toBe('A1')
  expect(getShowOrderSn(use({}))).toBe('')
})
