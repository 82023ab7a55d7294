/*
 * Checks when a visitor's pass keeps the QR code it knows and when it asks for another. The back
 * end's answers are faked: `getGuest` returns one visit with the code 'known', and `guestQRcode`
 * would return 'new'.
 */
import { expect, it, vi } from 'vitest'
import { getGuest, guestQRcode } from '@/backend/endpoints/guests'
import { responseWith } from '@/backend/fakeBackEnd'
import { useVisitorPass } from './useVisitorPass'

vi.mock('@/backend/endpoints/guests')
vi.mock('@/shell/page/usePageEvents')
vi.mock('@/shell/page/usePageNavigation')
vi.mock('@/shell/router/backKey')

// A visit at 14:00 needs a code from 13:30 to 14:30. The first row fits to the minute, while the
// last ends at 14:00, half an hour short.
it.each([
  ['13:30', '14:30', undefined, 'known'],
  ['00:00', '23:59', undefined, 'known'],
  ['00:00', '23:59', 'known', 'new'],
  ['13:00', '14:00', undefined, 'new'],
])('a visit at 14:00 with a code for %s to %s (void: %s) has the %s one', async (start, end, voidCode, shown) => {
  const at = (time: string) => `2026-05-01T${time}:00+08:00`
  const QRcode = { Code: 'known', StartAt: at(start), DueAt: at(end) }
  const visit = { Id: 5, BookGuest: { EstimatedTimeOfArrival: at('14:00') }, QRcode }
  vi.mocked(getGuest).mockResolvedValue(responseWith([visit as never]))
  vi.mocked(guestQRcode).mockResolvedValue(responseWith('new'))
  const route = { params: { comId: '11', arriveTime: at('14:00') }, query: { qrcode: '5', voidCode } }
  const { load, qrcodeData } = useVisitorPass(route as never)
  await load()
  expect(qrcodeData.value).toBe(shown)
})
