/*
 * Shows official gifts and hands them to members. Both showGift and receiveGift go through
 * findGift, so a gift that can't be had is refused alike in both. Receiving records the member in
 * the gift's takenBy, then books coupons and points to the member's ledger.
 */
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { campaignPages } from '../../world/campaigns.ts'
import type { Gift } from '../../world/gifts.ts'
import { addCoupon, addPoints } from '../../world/memberLedger.ts'
import { dateText } from '../../world/world.ts'

/**
 * States without an entry count as open, since findGift refuses only when it finds a code here.
 */
const closed: Partial<Record<Gift['state'], number>> = { 'not yet': 411003, over: 411001, gone: 411006 }

function findGift({ world, text }: Request) {
  // Only the requested Guid is put in lower case, so the guids in the world must already be
  // written that way.
  const gift = world.gifts.find(({ guid }) => guid === text('Guid').toLowerCase())
  if (!gift) throw new Refusal(404000, '沒有這個禮物')
  const code = closed[gift.state]
  if (code) throw new Refusal(code, '禮物目前無法領取')
  return gift
}

/**
 * Counts from now: 90 minutes add 5,400,000 milliseconds. A due date therefore moves with the
 * moment of the request.
 */
const dueDate = (minutes: number) => dateText(Date.now() + minutes * 60_000)

function showGift(request: Request) {
  const { name, coupons, points, ticketMode } = findGift(request)
  return [
    {
      Name: name,
      GiftTypeId: points ? 2 : 1,
      GiftTicketMode: points ? null : { Id: ticketMode },
      ListTicket: coupons.map(({ id, validMinutes }) => ({
        Id: id,
        ValidStart: dueDate(0),
        ValidDue: dueDate(validMinutes),
      })),
    },
  ]
}

function receiveGift(request: Request) {
  const { world, member, value } = request
  const { name, takenBy, coupons, points } = findGift(request)
  if (takenBy.includes(member.id)) throw new Refusal(411005, '您已領取過這個禮物')
  const wanted = value('ListTicketId')
  // A `ListTicketId` that isn't a list matches nothing. Foreign ids in it are ignored, but each
  // coupon of the gift must be named: two coupons with one id given makes 1 < 2, a refusal. A gift
  // without coupons passes, as 0 < 0 is false.
  const received = coupons.filter(({ id }) => Array.isArray(wanted) && wanted.includes(id))
  if (received.length < coupons.length) throw new Refusal(400000, 'The ListTicketId lacks coupons of the gift')
  // Recorded only after the checks, so a refused member can try again, while a second success is
  // stopped by the takenBy check.
  takenBy.push(member.id)
  for (const coupon of received) addCoupon(world, member.id, coupon)
  if (points) addPoints(world, member.id, points, name)
  return [
    {
      GiftType: { Id: points ? 2 : 1 },
      GiftBonus: points,
      ListTicket: received.map(({ id, name, description, validMinutes }) => ({
        Id: id,
        Name: name,
        Desc: description,
        ValidDue: dueDate(validMinutes),
      })),
    },
  ]
}

const member = 'CommunityUserToken'
const device = 'CommunityUser'
const body = { Guid: 'text', ListTicketId: 'list' } as const

/** Official gifts and campaigns. */
export const rewards: Route[] = [
  { method: 'GET', path: '/Gift/GetOfficialGiftByGUID', query: { Guid: 'text' }, answer: showGift },
  { method: 'POST', path: '/Gift/ExchangeOfficialGift', scheme: member, body, answer: receiveGift },
  {
    method: 'POST',
    path: '/Gift/ExchangeOfficialGiftAndUpdateReceivedGift',
    scheme: member,
    body,
    answer(request) {
      // A refusal throws out of here, so giftReceived is set only once the gift has really been
      // handed over.
      const received = receiveGift(request)
      request.member.giftReceived = true
      return received
    },
  },
  { method: 'GET', path: '/v4/CampaignBanner', scheme: device, answer: () => ({ Pages: campaignPages }) },
]
