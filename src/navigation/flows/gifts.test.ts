/*
 * Follows gift links through getGift, with a fake back end and mocked dialogs. `follow` covers the
 * first half, up to the offer or the reason why there is none. `accept` goes on to run the first
 * action of the offer and returns the requests that were made. Both read the last calls of the
 * mocks, so these have to be cleared before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { OfficialGift, ReceivedGift } from '@/backend/endpoints/gifts'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership } from '@/backend/session/membership'
import { $alert, $appUpdateConfirm, $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { reportAll } from '@/shell/reports'
import { showOverlay } from '@/shell/dialogs/showOverlay'
import { activePage, openPage } from '@/shell/router/views'
import { getGift } from './gifts'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/screens')
vi.mock('@/shell/reports')
vi.mock('@/shell/dialogs/showOverlay')
vi.mock('@/shell/router/views')

interface Shown {
  title: string
  text: string[]
  actions: { text: string; run: () => unknown }[]
}
/**
 * The overlay's content is the second argument of showOverlay.
 */
const shown = () => vi.mocked(showOverlay).mock.lastCall?.[1] as Shown | undefined

/**
 * In these tests 0 stands for a visitor and 3 for a member. The token expires ten minutes from
 * now.
 */
const signIn = (loginType: 0 | 3) =>
  storeMembership({
    loginType,
    AccessToken: 'a.b.c',
    accessTokenCheckVersion: '1',
    clientCreateDate: 1,
    clientExpireDate: Date.now() + 600_000,
  })

/**
 * Valid from 10:00:00, so the time passed in also sets how long the ticket lasts: '10:11:00' makes
 * eleven minutes.
 */
const ticket = (validUntil: string, Id = 1) => ({
  Id,
  ValidStart: '2026-01-01T10:00:00',
  ValidDue: `2026-01-01T${validUntil}`,
})

/**
 * A gift that can be offered; the tests override only what they are about.
 */
const coupons: OfficialGift = { Name: '', GiftTypeId: 1, GiftTicketMode: { Id: 1 }, ListTicket: [ticket('20:00:00')] }

/** Follows a gift link and returns what it shows, as one string. */
async function follow(gift: Partial<OfficialGift> | null) {
  // Null stands for an answer with an empty list.
  fakeBackEnd({ GetOfficialGiftByGUID: () => success(gift ? [{ ...coupons, ...gift }] : []) })
  await getGift('G')
  if (shown()) return shown()?.title
  const [alert] = vi.mocked($alert).mock.lastCall ?? []
  const [question] = vi.mocked($confirm).mock.lastCall ?? []
  if (vi.mocked($appUpdateConfirm).mock.lastCall) return 'update?'
  if (vi.mocked($errorAlert).mock.lastCall) return 'error'
  // Takes the first property of what the dialog was given, so this works only while the title
  // comes first there.
  return Object.values(alert ?? question ?? {})[0] as string
}

beforeEach(() => {
  vi.clearAllMocks()
  signIn(3)
})

// The two single coupons mark the limit: eleven minutes is enough, one second less is not. Two
// coupons are offered even though each lasts just one minute.
it.each([
  ['a coupon', {}, '拆禮物！'],
  ['points', { GiftTypeId: 2, GiftTicketMode: null, ListTicket: null }, '拆禮物！'],
  ['a coupon of eleven minutes', { ListTicket: [ticket('10:11:00')] }, '拆禮物！'],
  ['a coupon that ends sooner', { ListTicket: [ticket('10:10:59')] }, '銘謝惠顧'],
  ['two of those', { ListTicket: [ticket('10:01:00'), ticket('10:01:00')] }, '拆禮物！'],
  ['a kind of coupon that is new', { GiftTicketMode: { Id: 3 } }, 'update?'],
  ['a kind of gift that is new', { GiftTypeId: 3 }, 'update?'],
  ['nothing', null, 'error'],
])('offers %s', async (_, gift, expected) => {
  expect(await follow(gift)).toBe(expected)
})

it('asks visitors to become members first', async () => {
  signIn(0)
  expect(await follow({})).toBe('加入Dovrin會員吧')
})

// Each of these codes has a title of its own, in contrast to the failure of the host in the next
// test.
it.each([
  [411006, '禮物已被領走'],
  [411003, '尚未開始領取'],
  [411001, '已截止領取'],
])('says why a gift can no longer be opened: %i', async (code, title) => {
  fakeBackEnd({ GetOfficialGiftByGUID: () => refused(code, 400) })
  await getGift('G')
  expect($alert).toHaveBeenCalledWith(expect.objectContaining({ alertTitle: title }))
})

it('does not call a gift over because the host fails', async () => {
  // The status is 200, so the failure shows only in the code.
  fakeBackEnd({ GetOfficialGiftByGUID: () => refused(500001, 200) })
  await getGift('G')
  expect($alert).not.toHaveBeenCalled()
  expect($errorAlert).toHaveBeenCalledOnce()
})

/**
 * Two distinct ids, to be found again in the request and in the report.
 */
const twoCoupons = { ...coupons, ListTicket: [ticket('20:00:00', 7), ticket('20:00:00', 8)] }

async function accept(answer: () => { status?: number; body: unknown }, gift: OfficialGift = twoCoupons) {
  const { to } = fakeBackEnd({
    GetOfficialGiftByGUID: () => success([gift]),
    ExchangeOfficialGift: answer,
  })
  // The id contains '&' and '=', which must be escaped in the query but stay as they are in the
  // JSON body.
  await getGift('G&x=1')
  const offer = shown()
  // Forgets the offer, so that shown() afterwards means the result, or undefined if there was
  // none.
  vi.mocked(showOverlay).mockClear()
  await offer?.actions[0]?.run()
  return to('/Gift/').map(({ url, body }) => url.replace(/.*Gift\//, '') + body)
}

/**
 * Carries both tickets and points; the type decides which of them the message names.
 */
const received: ReceivedGift = {
  GiftType: { Id: 1 },
  ListTicket: [7, 8].map((Id) => ({ Id, Name: '', Desc: '', ValidDue: '' })),
  GiftBonus: 50,
}

it('hands out coupons, and shows where they lie', async () => {
  expect(await accept(() => success([received]))).toEqual([
    'GetOfficialGiftByGUID?Guid=G%26x%3D1',
    'ExchangeOfficialGift{"Guid":"G&x=1","ListTicketId":[7,8]}',
  ])
  expect(shown()?.text.join('')).toBe('恭喜您獲得了【生活服務優惠券 2 張】\n優惠券已存入您的帳戶！')
  expect(reportAll).toHaveBeenCalledWith('receiveGift', { type: 'Ticket', ticketListString: '_7_8_', guid: 'G&x=1' })
  // Closing opens nothing at first. Once 'myTickets' is the active page, closing opens it again in
  // place, which makes the second call after that of the details button.
  const [details, close] = shown()?.actions ?? []
  close?.run()
  expect(openPage).not.toHaveBeenCalled()
  details?.run()
  vi.mocked(activePage).mockReturnValue('myTickets')
  close?.run()
  expect(openPage).toHaveBeenCalledTimes(2)
  expect(openPage).toHaveBeenCalledWith('myTickets', expect.anything(), { inPlace: true })
})

it('hands out points', async () => {
  const points = { ...coupons, GiftTypeId: 2, ListTicket: null }
  const sent = await accept(() => success([{ ...received, GiftType: { Id: 2 }, ListTicket: null }]), points)
  // A gift without tickets sends an empty list, not null.
  expect(sent[1]).toContain('"ListTicketId":[]')
  expect(shown()?.text.join('')).toBe('恭喜您獲得了【Mobbo幣 50 點】\n點數已存入您的帳戶！')
  shown()?.actions[0]?.run()
  expect(openPage).toHaveBeenCalledWith('myBonus', { tab: '2' }, { inPlace: true })
})

// Here 411005 answers the first attempt, so the gift was taken earlier and an alert says so. After
// a lost response the same code means success.
it.each([
  ['had before', () => refused(411005, 400), { alertTitle: '您已領過囉' }],
  ['refused', () => refused(411004, 400), { alertTitle: '領取失敗' }],
])('says so when a gift is %s', async (_, answer, expected) => {
  await accept(answer)
  expect([shown(), vi.mocked($alert).mock.lastCall?.[0]]).toEqual([undefined, expect.objectContaining(expected)])
})

it('does not call a gift refused because the host fails, and accepts it at the next try', async () => {
  const answers = [refused(500000, 500), success([received])]
  await accept(() => answers.shift() ?? success(null))
  expect($alert).not.toHaveBeenCalled()
  // The error dialog gets the retry as its first argument; running it uses up the second answer.
  await vi.mocked($errorAlert).mock.lastCall?.[0]?.()
  expect(shown()?.text.join('')).toContain('生活服務優惠券 2 張')
})

const lost = () => {
  throw new TypeError('Failed to fetch')
}

// The exchange is sent a second time without asking the user. 411005 then shows that the first one
// arrived, though the message can't tell what was in the gift. A normal answer gives the full
// message. If the second attempt tells nothing either, a question is shown in place of an error.
it.each([
  ['arrived', () => refused(411005, 400), '優惠券已存入您的帳戶！'],
  ['did not arrive', () => success([received]), '恭喜您獲得了【生活服務優惠券 2 張】\n優惠券已存入您的帳戶！'],
  ['is unknown', lost, undefined],
  ['is unknown, as the answer tells nothing', () => success(null), undefined],
])('after a lost response, looks whether the gift %s', async (_, second, expected) => {
  const answers = [lost, second]
  // The answers are functions here, as `lost` has to throw at the moment of the request.
  await accept(() => answers.shift()?.() ?? success(null))
  expect(shown()?.text.join('')).toBe(expected)
  expect($confirm).toHaveBeenCalledTimes(expected ? 0 : 1)
  expect($errorAlert).not.toHaveBeenCalled()
  expect($alert).not.toHaveBeenCalled()
})
