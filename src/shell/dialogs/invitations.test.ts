/*
 * Checks what `$noCommunityConfirm` does when the list of homes couldn't be loaded, for four
 * answers to the second request. The back end is faked and the dialogs are mocks, so the result is
 * read from which of them was called.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { loadCommunityList } from '@/backend/community/communityList'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { storeCommunityList } from '@/backend/store/communities'
import { $confirm, $errorAlert } from './dialogs'
import { $noCommunityConfirm } from './invitations'

vi.mock('./dialogs')
vi.mock('../router/screens')
vi.mock('../router/views')
vi.mock('@/backend/community/builderCheck')

beforeEach(() => vi.clearAllMocks())

const home = { id: '1', community: '晴川苑', default_community: true }

it.each([
  ['has one', () => success([home]), 'opens'],
  ['has none', () => success([]), 'activate?'],
  ['refuses', () => refused(400000, 200), 'activate?'],
  ['still fails', () => refused(500000, 500), 'error'],
])('asks the host first if the list of homes has failed to load, which %s', async (_, answer, expected) => {
  storeCommunityList([])
  useAppStore().setComInfo()
  fakeBackEnd({ GetUserCommunityList: () => refused(500000, 500) })
  await loadCommunityList().catch(() => undefined)
  // The second request gets this answer; the first has failed and left the status undecided.
  fakeBackEnd({ GetUserCommunityList: answer })
  const open = vi.fn()
  await $noCommunityConfirm(open)
  const told = { opens: open, 'activate?': vi.mocked($confirm), error: vi.mocked($errorAlert) }
  // Lists a name for every call, so that a second dialog, or `open` after an error, fails the test
  // too.
  expect(Object.entries(told).flatMap(([name, { mock }]) => mock.calls.map(() => name))).toEqual([expected])
})
