/*
 * Runs the consultation flows against a fake back end, with dialogs and page openings mocked.
 * Tests set the answer for each endpoint, start a flow, and then look at the room that was opened,
 * the message that was shown, or the requests in `sent`. Several tests queue their answers to let
 * the state on the host change between two requests of one flow.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership } from '@/backend/session/membership'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { openPage } from '@/shell/router/views'
import { openConsultOption, startQuickConsultation } from './consultations'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/views')
vi.mock('../browser/browser')

beforeEach(() => {
  vi.clearAllMocks()
  // The record's time lies ten minutes ahead of the clock, so it doesn't depend on the day the
  // tests run.
  updateDeviceRecord({ code: 'device-code', time: new Date(Date.now() + 600_000).toISOString() })
  // A new consultation needs the phone number; without it the flow fails before it sends the
  // order.
  storeMembership({ loginType: 3, personalInfo: { Phone: '0912345678', Name: '小明' } })
})

/**
 * These names serve twice: as keys of the fake answers, and as what is left of each sent URL when
 * the calls are compared.
 */
const info = 'GetUserServicePlatformConsultation'
const create = 'SetPlatformConsultation'
const room = 'InfoExists'
const fresh = success({ CanSetNewPlatformConsultation: true })
const open = (consultation: object) => success({ CanSetNewPlatformConsultation: false, ...consultation })

// Each row holds a label, the answers, the room id or message expected, and the requests in order.
// The refused one ends with a second `info`, since createRoom looks whether an open consultation
// caused the refusal. That answer is still `fresh`, so the alert comes up.
it.each([
  ['an open one with its room', { [info]: open({ ChatRoomId: 'R' }) }, 'R', [info]],
  [
    'an open one whose room is made',
    { [info]: open({ PlatformConsultationId: 5 }), [room]: success({ ChatRoomId: 'R' }) },
    'R',
    [info, room],
  ],
  [
    'a new one',
    { [info]: fresh, [create]: success({ PlatformConsultationId: 5 }), [room]: success({ ChatRoomId: 'R' }) },
    'R',
    [info, create, room],
  ],
  ['nothing known', {}, '取得諮詢單資訊失敗', [info]],
  ['an answer without data', { [info]: success(null) }, '諮詢單未知錯誤', [info]],
  ['an open one that leads nowhere', { [info]: open({}) }, '諮詢單異常', [info]],
  [
    'one without a room',
    { [info]: open({ PlatformConsultationId: 5 }), [room]: success({}) },
    '建立聊天室失敗',
    [info, room],
  ],
  [
    'a new one refused',
    { [info]: fresh, [create]: refused(500000, 500) },
    '您的諮詢訂單未成立，請您再試一次或與我們聯絡，謝謝！',
    [info, create, info],
  ],
])('leads to the chat with customer service: %s', async (_, answers, expected, calls) => {
  const { sent } = fakeBackEnd(
    Object.fromEntries(Object.entries(answers).map(([path, answer]) => [path, () => answer])),
  )
  await startQuickConsultation('8')
  const page = vi.mocked(openPage).mock.lastCall?.[1]?.roomId
  // Most failures show a toast, but a failure to create shows an alert.
  const text = vi.mocked($showToast).mock.lastCall?.[0] ?? vi.mocked($alert).mock.lastCall?.[0]
  // The message counts only if no room was opened.
  expect(page ?? text).toBe(expected)
  // Cuts everything up to the last slash and from the question mark on, which leaves the
  // endpoint's name.
  expect(sent.map(({ url }) => url.replace(/.*\/|\?.*/g, ''))).toEqual(calls)
})

it.each([
  ['its room', { ChatRoomId: 'R' }, [info]],
  ['no room yet', { PlatformConsultationId: 5 }, [info, room]],
])('places no new consultation when the open one ends while the question shows: %s', async (_, first, calls) => {
  // Only the first request finds an open consultation; any later one would get `fresh`. The flow
  // must therefore go on with the answer it already has, and `create` must not appear among the
  // calls.
  const answers = [open(first)]
  const { sent } = fakeBackEnd({
    [info]: () => answers.shift() ?? fresh,
    [create]: () => success({ PlatformConsultationId: 6 }),
    [room]: () => success({ ChatRoomId: 'R' }),
  })
  vi.mocked($confirm).mockResolvedValueOnce(true)
  await openConsultOption('8', { from: 'content' })
  expect(openPage).toHaveBeenCalledWith('chatDetail', { roomId: 'R', type: 'EcPlatformConsultation' })
  expect(sent.map(({ url }) => url.replace(/.*\/|\?.*/g, ''))).toEqual(calls)
})

it('opens the consultation that is in the way of a new one', async () => {
  // The first answer allows a new consultation. Once that is refused, the second reveals the open
  // one, whose room is then opened.
  const answers = [fresh, open({ ChatRoomId: 'R' })]
  fakeBackEnd({ [info]: () => answers.shift() ?? fresh, [create]: () => refused(400000) })
  await startQuickConsultation('8')
  expect(openPage).toHaveBeenLastCalledWith('chatDetail', { roomId: 'R', type: 'EcPlatformConsultation' })
})

it.each([startQuickConsultation, openConsultOption])(
  'says so when the host can not tell what is open',
  async (start) => {
    fakeBackEnd({ [info]: () => refused(500000, 500) })
    // startQuickConsultation finds neither a question nor isWanted in this second argument and
    // uses its defaults.
    await start('8', { from: 'content' })
    expect([vi.mocked($showToast).mock.calls, vi.mocked(openPage).mock.calls]).toEqual([[['取得諮詢單資訊失敗']], []])
  },
)

it.each([
  ['arrived', open({ ChatRoomId: 'R' }), 'R'],
  ['did not', fresh, undefined],
])('finds out whether a consultation without a response %s', async (_, later, expected) => {
  // The second answer decides: an open consultation means that the order got through, while
  // `fresh` means that it did not and leads to the alert.
  const answers = [fresh, later]
  fakeBackEnd({
    [info]: () => answers.shift() ?? fresh,
    [create]: () => {
      // What fetch throws in a browser when no response arrives.
      throw new TypeError('Failed to fetch')
    },
  })
  await startQuickConsultation('8')
  expect(vi.mocked(openPage).mock.lastCall?.[1]?.roomId).toBe(expected)
  expect($alert).toHaveBeenCalledTimes(expected ? 0 : 1)
})

it('asks for nothing in the name of a member without a phone number', async () => {
  // Replaces the membership from beforeEach with one that has no phone number.
  storeMembership({ loginType: 3, personalInfo: {} })
  const { to } = fakeBackEnd({ [info]: () => fresh })
  await startQuickConsultation('8')
  expect($alert).toHaveBeenCalledOnce()
  expect(to(create)).toEqual([])
})

it.each([
  ['question', fresh],
  ['room', open({ ChatRoomId: 'R' })],
])('shows no %s once the page that asked has been left', async (_, answer) => {
  fakeBackEnd({ [info]: () => answer })
  // isWanted is false from the start, so the flow has to stop right after its first wait, before
  // it asks or opens anything.
  await startQuickConsultation('8', { question: 'Start?', isWanted: () => false })
  expect($confirm).not.toHaveBeenCalled()
  expect(openPage).not.toHaveBeenCalled()
})
