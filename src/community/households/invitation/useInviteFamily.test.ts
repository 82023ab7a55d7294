/*
 * Checks which household an invitation is made for and that the shared text carries that
 * household's own serial. The back end, the pickers and the share sheet are fakes, and time moves
 * only through settle. The fake serial is the community id and the tablet id, as in 2-20, so one
 * value shows which household was asked for.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { clearMemberState } from '@/backend/store/state'
import { pickFromList } from '@/device/dialogs/pickers'
import { shareContent } from '@/device/sharing/share'
import { useInviteFamilyStore } from '../inviteFamilyStore'
import { useInviteFamily } from './useInviteFamily'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/device/dialogs/pickers')
vi.mock('@/device/sharing/share')

const row = (id: string, community: string, tablet_id: number) => ({
  id,
  community,
  tablet_id,
  tablet_note: `${tablet_id} 號`,
})
/** Two communities have the same name. */
const rows = [row('1', 'Velmoor', 10), row('2', '晴川苑', 20), row('3', '晴川苑', 30), row('2', '晴川苑', 21)]
const settle = () => vi.advanceTimersByTimeAsync(1100)

/**
 * The options are read at each request, not copied, so a test can change the answers after
 * opening.
 */
async function open(options: { isListRefused?: boolean; brokenHousehold?: number } = {}) {
  const { to } = fakeBackEnd({
    getUserCommunityTablet: () => (options.isListRefused ? refused(500000, 200) : success(rows)),
    ShortLink: () => success({ ShortLink: 'https://example.com/s' }),
    deviceCreateSN({ body }) {
      const { ComId, TabletId } = JSON.parse(body) as { ComId: string; TabletId: number }
      return TabletId === options.brokenHousehold ? refused(500000, 200) : success({ Serial: `${ComId}-${TabletId}` })
    },
  })
  const invite = useInviteFamily()
  void invite.load()
  await settle()
  return { ...invite, to }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  vi.mocked(shareContent).mockResolvedValue({ outcome: 'shared' })
  // The fourth row repeats community 2 and is left out, so each community is listed once;
  // community 1 is the default.
  useAppStore().comInfo = rows
    .slice(0, 3)
    .map(({ id, community }) => ({ id, community, default_community: id === '1' }))
})
afterEach(() => {
  clearMemberState()
  vi.useRealTimers()
})

it('skips the senior club and a remembered community that is gone, and tells communities apart by id', async () => {
  useInviteFamilyStore().inviteFamilyCommunity = { id: '9', name: '舊家' }
  const { serial, chooseCommunity } = await open()
  expect(serial.value).toBe('2-20')

  // Communities 2 and 3 share a name, so only a choice made by id can lead to 3-30.
  vi.mocked(pickFromList).mockResolvedValue('3')
  await chooseCommunity()
  await settle()
  expect(serial.value).toBe('3-30')
})

it("never shares the previous household's serial", async () => {
  // Opening has already fetched 2-20. After the switch to 21, whose serial is refused, sharing is
  // tried both before and after the answer, and neither try may request a link.
  const { serial, chooseHousehold, share, to } = await open({ brokenHousehold: 21 })
  vi.mocked(pickFromList).mockResolvedValue('21')
  await chooseHousehold()
  await share()
  await settle()
  await share()
  expect([serial.value, to('ShortLink')]).toEqual(['', []])

  vi.mocked(pickFromList).mockResolvedValue('20')
  await chooseHousehold()
  await settle()
  await share()
  expect(vi.mocked(shareContent).mock.calls[0]?.[0].text).toContain('【晴川苑 - 20 號】\n戶別開通序號：2-20')
})

it('asks for no serial without a household, and for one after a retry', async () => {
  const options = { isListRefused: true }
  const { load, serial, to } = await open(options)
  expect(to('deviceCreateSN')).toEqual([])

  // Changes the object that the fake back end still reads, so the second load succeeds and asks
  // for exactly one serial.
  options.isListRefused = false
  void load()
  await settle()
  expect([serial.value, to('deviceCreateSN').length]).toEqual(['2-20', 1])
})
