import { timeOf } from '@/base/dates'
import type { TicketTransaction, UnusedTicket } from '@/backend/endpoints/tickets'

const day = 86_400_000

const isForService = ({ TicketType }: { TicketType: string }) => TicketType === 'Service'
const endOf = ({ SpecialExpiration, TicketValidDate }: UnusedTicket) => timeOf(SpecialExpiration || TicketValidDate)
const byEnd = (a: UnusedTicket, b: UnusedTicket) => endOf(a) - endOf(b)

/** The sections of the coupon list, each with the soonest to end first. Only expired coupons can be of any type. */
export function filterTickets(tickets: UnusedTicket[], now: number) {
  const isExpired = (ticket: UnusedTicket) => !!ticket.SpecialExpiration || timeOf(ticket.TicketValidDate) <= now
  const valid = tickets.filter((ticket) => !isExpired(ticket) && isForService(ticket)).sort(byEnd)
  const isExpiring = (ticket: UnusedTicket) => endOf(ticket) - 14 * day <= now
  return {
    expiringList: valid.filter(isExpiring),
    serviceList: valid.filter((ticket) => !isExpiring(ticket)),
    expiredList: tickets.filter(isExpired).sort(byEnd),
  }
}

// The host writes these in Chinese, whatever the language of the app.
const shopping = '購物'
const finished = '完成'
const returned = ['取消', '拒絕']

export const isReturned = ({ ContractCloseDate, CloseTypeShowName }: TicketTransaction) =>
  !!ContractCloseDate && returned.includes(CloseTypeShowName ?? '')

/** The coupons that were spent on orders, the latest first. A returned one counts from its return. */
export function sortHistoryList(records: TicketTransaction[]) {
  const timeIn = ({ ContractCreateDate, ContractCloseDate, CloseTypeShowName }: TicketTransaction) =>
    timeOf(
      ContractCloseDate && CloseTypeShowName && CloseTypeShowName !== finished ? ContractCloseDate : ContractCreateDate,
    )
  return records
    .filter((record) => isForService(record) && record.ContractTypeShowName === shopping)
    .sort((a, b) => timeIn(b) - timeIn(a))
}

export const isTaxiOrder = ({ ContractGroupJsonData }: TicketTransaction) =>
  String(ContractGroupJsonData?.PartnerSourceType) === '2'

export const getShowOrderSn = (record: TicketTransaction) =>
  (isTaxiOrder(record) ? record.ContractGroupJsonData?.PartnerOrderSn : record.ContractGroupJsonData?.orderSn) ?? ''
