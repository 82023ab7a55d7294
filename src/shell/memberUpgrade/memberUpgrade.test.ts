/*
 * Checks when members are invited to complete the upgrade of their account. checkMemberUpgraded
 * gets the page being opened and the page being left, and weighs them with the login type, the
 * date of the last invitation, recent alarms and what the member is doing; the outcome shows in
 * the upgrade store and in localStorage. The last tests cover the sign-out of a member whose
 * social account has ended and the exchange of gift tickets.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { storeMembership, type LoginType } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { storeCommunityList } from '@/backend/store/communities'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { $confirm } from '../dialogs/dialogs'
import { logout } from '../logout'
import { activePage } from '../router/views'
import { checkMemberUpgraded, handleIsMemberUpgradeProgress } from './memberUpgrade'
import { memberUpgradeReceiveGift } from './receiveGift'

vi.mock('../dialogs/dialogs')
vi.mock('../router/screens')
vi.mock('../logout')
vi.mock('../router/views')

const upgrade = useMemberUpgradeStore()
const lastTime = 'memberUpgradeLatestAlertTime'
const page = (path: string, name = '') => ({ path, name })
const article = page('/adDetail/23010901')

function signIn(loginType: LoginType, IsServiceAccountTransferEnd?: boolean) {
  storeMembership({
    loginType,
    personalInfo: { IsServiceAccountTransferEnd },
    AccessToken: 'a.b.c',
    accessTokenCheckVersion: '1',
    clientCreateDate: Date.now() - 1000,
    clientExpireDate: Date.now() + 600_000,
  })
  useAppStore().setLoginStatus()
}

beforeEach(() => {
  vi.clearAllMocks()
  // Just Date is faked, so promises and vi.waitFor run in real time. At one minute to midnight,
  // the last invitation stored below lies six days back.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-03-07T23:59') })
  localStorage.clear()
  storeCommunityList([])
  useAppStore().setComInfo()
  localStorage.setItem(lastTime, '2024/03/01')
  upgrade.setIsMemberUpgradeFirstWelcomeModalOpen(false)
})

const [home, bills, links] = [page('/'), page('/billList/'), page('/setting/socialAccountLink')]

// After the name come the login type, IsServiceAccountTransferEnd, the page being opened, the page
// being left, and whether the invitation opens.
it.each([
  ['a phone member after six days', 3, false, bills, home, false],
  ['a phone member who leaves the article', 3, false, home, article, true],
  ['a phone member on the way from the article to the social accounts', 3, false, links, article, false],
  ['a social member on every page', 1, false, bills, home, true],
  ['a social member on the way to the article', 1, false, article, home, false],
  ['a member who is done', 3, true, home, article, false],
  ['a member of whom nothing is known', 1, undefined, bills, home, false],
  ['a visitor', 0, false, bills, home, false],
] as const)('knows whether to invite %s', async (_, loginType, isEnded, to, from, isInvited) => {
  signIn(loginType, isEnded)
  await checkMemberUpgraded(to, from)
  expect(upgrade.isMemberUpgradeFirstWelcomeModalOpen).toBe(isInvited)
  // The date moves with an invitation alone; otherwise every page change would put off the next
  // reminder of a phone member.
  expect(localStorage.getItem(lastTime)).toBe(isInvited ? '2024/03/07' : '2024/03/01')
})

it('reminds phone members on the seventh day, and the first time at once', async () => {
  signIn(3, false)
  // Two minutes after the usual start the date has changed, and 1 March is seven days back.
  vi.setSystemTime(new Date('2024-03-08T00:01'))
  await checkMemberUpgraded()
  expect(upgrade.isMemberUpgradeFirstWelcomeModalOpen).toBe(true)
  upgrade.setIsMemberUpgradeFirstWelcomeModalOpen(false)
  // With no date stored, there is no earlier invitation from which seven days could be counted.
  localStorage.removeItem(lastTime)
  await checkMemberUpgraded()
  expect(upgrade.isMemberUpgradeFirstWelcomeModalOpen).toBe(true)
})

it('leaves members alone while they upgrade or change their password', async () => {
  signIn(1, false)
  handleIsMemberUpgradeProgress(page('/member/upgrade/linkPhone', 'memberUpgradeLinkPhone'))
  await checkMemberUpgraded(bills, home)
  handleIsMemberUpgradeProgress(bills)
  // The call above has ended the upgrade, so the next check depends on activePage alone.
  vi.mocked(activePage).mockReturnValueOnce('changePassword')
  await checkMemberUpgraded(bills, home)
  expect(upgrade.isMemberUpgradeFirstWelcomeModalOpen).toBe(false)
})

it('invites nobody while a recent alarm may be open', async () => {
  signIn(1, false)
  const store = useAppStore()
  store.comInfo = [{ id: '1', community: '', default_community: true }]
  // The alarms of this household haven't been read yet, which holds the invitation back as well;
  // the first expectation below covers this check too.
  await checkMemberUpgraded(bills, home)
  const raisedBefore = async (hours: number) => {
    // Counted back from the faked clock: an alarm one hour old holds the invitation back, one of
    // 25 hours no longer does.
    const CreatedTime = new Date(Date.now() - hours * 3600_000).toISOString()
    const Event = { Id: 7, CommunityId: '1', TagLevel: 4, CreatedTime }
    fakeBackEnd({ '/Event/HotUnfinished': () => success({ PublicBAAlert: { Event } }) })
    await useOpenAlarms().read()
    await checkMemberUpgraded(bills, home)
  }
  await raisedBefore(1)
  expect(upgrade.isMemberUpgradeFirstWelcomeModalOpen).toBe(false)
  await raisedBefore(25) // an alarm that nobody closes
  expect(upgrade.isMemberUpgradeFirstWelcomeModalOpen).toBe(true)
  store.comInfo = null
})

it('signs out a member whose social account has ended, also if a push has led away from the question before', async () => {
  signIn(1, true)
  upgrade.setIsMemberUpgradeFirstWelcomeModalOpen(true)
  // undefined is a question that went away unanswered: nobody is signed out, and the next page
  // change asks again.
  vi.mocked($confirm).mockResolvedValueOnce(undefined).mockResolvedValueOnce(true)
  await checkMemberUpgraded(bills, home)
  expect(upgrade.isMemberUpgradeFirstWelcomeModalOpen).toBe(false)
  expect(logout).not.toHaveBeenCalled()
  await checkMemberUpgraded(home, bills)
  // The check may resolve before the question is answered, so the sign-out is waited for.
  await vi.waitFor(() => expect(logout).toHaveBeenCalledOnce())
})

it('exchanges every ticket of the upgrade gift, and fails when there is none', async () => {
  signIn(3, true)
  // Read anew at each request, so emptying it later changes the second answer.
  let tickets = [{ Id: 7 }, { Id: 9 }]
  const { to } = fakeBackEnd({
    '/GetServiceAccountTransferGiftGuid': () => success('gift-1'),
    '/GetOfficialGiftByGUID': () => success([{ ListTicket: tickets }]),
    '/ExchangeOfficialGiftAndUpdateReceivedGift': () => success(null),
  })
  await memberUpgradeReceiveGift()
  expect(to('/Exchange').map(({ body }) => body)).toEqual(['{"guid":"gift-1","listTicketId":[7,9]}'])
  tickets = []
  await expect(memberUpgradeReceiveGift()).rejects.toThrow()
  // Still the one request from before: without tickets, the call fails before it exchanges
  // anything.
  expect(to('/Exchange')).toHaveLength(1)
})
