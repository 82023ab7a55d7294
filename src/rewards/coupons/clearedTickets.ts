import { recordsOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import { parseRecord, storePlain } from '@/base/storage'
import { storedProfile } from '@/backend/community/communityList'
import type { UnusedTicket } from '@/backend/endpoints/tickets'

/** An expired coupon that a member has hidden. The phone keeps one list for everybody who signs in. */
interface ClearedTicket extends Pick<UnusedTicket, 'TicketInstanceId' | 'TicketValidDate'> {
  a_uid: string | number
}

const key = 'clearTickets'
const keptFor = 90 * 86_400_000

const read = () => recordsOf(parseRecord<ClearedTicket[]>(localStorage.getItem(key)))

/** Empty right after a sign-in, until the profile has been loaded again. */
const ownId = () => String(storedProfile()?.pinfo?.a_uid ?? '')

/** The coupons that this member hasn't hidden. The host itself drops coupons 90 days after their end. */
export function sortClearTickets(expired: UnusedTicket[], now: number) {
  if (!localStorage.getItem(key)) return expired
  const kept = read().filter(({ TicketValidDate }) => now - timeOf(TicketValidDate) < keptFor)
  storePlain(key, kept)
  const hidden = kept.filter(({ a_uid }) => String(a_uid) === ownId()).map((entry) => String(entry.TicketInstanceId))
  return expired.filter(({ TicketInstanceId }) => !hidden.includes(String(TicketInstanceId)))
}

export function clearTickets(expired: UnusedTicket[]) {
  const a_uid = ownId()
  const entries = expired.map(({ TicketInstanceId, TicketValidDate }) => ({ a_uid, TicketInstanceId, TicketValidDate }))
  storePlain(key, [...read(), ...entries])
}
