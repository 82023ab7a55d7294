/*
 * Runs transferConsultation against a fake back end with dialogs and navigation mocked, so that
 * its effects can be read from requests, alerts and opened pages. The first table covers the
 * outcomes of an order that is sent, the second the input and answers that stop it before any
 * request.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { $sleep } from '@/base/data'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { deviceAlert, deviceConfirm } from '@/device/dialogs/dialogs'
import { openPage } from '@/shell/router/views'
import { transferConsultation } from './vendorConsultations'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/shell/router/views')

const room = ['chatDetail', { roomId: 'r1', type: 'EcConsultation' }]
const chats = ['messageBox', { tab: 'chat' }]
const placed = () => success({ orders: { order_id: 9 } })
/**
 * Throws like a fetch without a response, which leaves open whether the order was placed.
 */
const lost = () => {
  throw new TypeError('Failed to fetch')
}

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  // 1 confirms. It also accepts the offer to look at the chats after a lost response, which is why
  // that case opens them without an alert.
  vi.mocked(deviceConfirm).mockResolvedValue(1)
})

it.each([
  ['is placed', placed, () => success({ ChatRoomId: 'r1' }), undefined, room],
  [
    'is placed, but its chat cannot be found',
    placed,
    () => refused(400000, 200),
    '諮詢已成立，請前往聊天列表查看。',
    chats,
  ],
  ['is refused', () => refused(400000, 200), placed, '諮詢尚未成立，請再試一次。', undefined],
  ['may have been placed', lost, placed, undefined, chats],
])('when a consultation %s, says so and leads to its chat', async (_, order, chat, message, page) => {
  const { to } = fakeBackEnd({ SetConsultationOrderByVendor: order, 'InfoExists/9': chat })
  await transferConsultation('7', '{"Note":"漏水"}')
  // The chat list opens when an alert closes, which transferConsultation doesn't wait for.
  await $sleep(20)
  expect(to('SetConsultationOrderByVendor').map(({ body }) => body)).toEqual(['{"ServiceId":7,"Note":"漏水"}'])
  expect(vi.mocked(deviceAlert).mock.calls.map(([content]) => content.message)).toEqual(message ? [message] : [])
  expect(vi.mocked(openPage).mock.calls).toEqual(page ? [page] : [])
})

// In turn: fields that are an array, a service id that is no number, and a declined confirmation.
it.each([
  ['7', '[]', 1],
  ['', '{}', 1],
  ['7', '{}', 2],
])('sends nothing for the service "%s" with the fields %s and the answer %i', async (service, fields, answer) => {
  vi.mocked(deviceConfirm).mockResolvedValue(answer)
  const { sent } = fakeBackEnd({})
  await transferConsultation(service, fields)
  expect(sent).toEqual([])
})
