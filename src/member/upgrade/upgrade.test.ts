/*
 * Runs the upgrade's composables against a fake back end and checks where they lead. Tests set the
 * responses, mount a composable through `onPage`, call its actions, and read the outcome from its
 * refs, the mocked dialogs and navigation, the recorded requests and the app store. That store is
 * shared by the whole file, so a fresh sign-in of type 2 precedes each test; a completed transfer
 * shows as type 3. Responses must be set before mounting, since a composable may send a request at
 * once.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { $firebaseLogEvent } from '@/base/analytics'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership, type LoginType } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { Browser } from '@/navigation/browser/browser'
import { showChoices } from '@/device/dialogs/dialogs'
import { $alert, $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { showToptip } from '@/ui/topTip'
import { openPage } from '@/shell/router/views'
import { useConfirmProfile } from './useConfirmProfile'
import { useLinkPhone } from './useLinkPhone'
import { usePhoneMemberLogin } from './usePhoneMemberLogin'
import { useUpgradeCode } from './useUpgradeCode'
import { useUpgradePassword } from './useUpgradePassword'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/base/analytics')
vi.mock('@/ui/topTip')
vi.mock('@/shell/router/screens')
// The factory replaces the whole module. `routerOf` and `goHome` aren't in it, so a test that
// reaches `backTo` or leaves the profile page has to add them.
vi.mock('@/shell/router/views', () => ({
  openPage: vi.fn(),
  backPage: vi.fn(),
  // A plain function, so `vi.resetAllMocks` can't take its result away.
  frontRouter: () => ({ view: { el: document.body } }),
}))
vi.mock('@/navigation/browser/browser')

const store = useAppStore()
const tokens = {
  AccessToken: 'a.b.c',
  RefreshToken: 'refresh',
  CreateDate: '2020-01-01 10:00:00',
  AccessTokenExpireDate: '2020-01-01 12:00:00',
  RefreshTokenExpireDate: '2020-03-01 10:00:00',
}

/**
 * Stores the membership first, because the two store setters get no arguments. The client dates
 * replace any reliance on the 2020 dates in `tokens`: created 1 s ago and valid for 600 s, the
 * session has 599 s left.
 */
function signIn(loginType: LoginType, personalInfo = {}) {
  const clientCreateDate = Date.now() - 1000
  const dates = { clientCreateDate, clientExpireDate: clientCreateDate + 600_000 }
  storeMembership({ ...tokens, ...dates, AccessToken: 'x.y.z', accessTokenCheckVersion: '1', loginType, personalInfo })
  store.setLoginStatus()
  store.setPersonalInfo()
}

/** Runs a composable inside a mounted page. */
function onPage<T>(use: () => T) {
  // `mount` runs `setup` synchronously, so the result is there on return, and the composable can
  // register its lifecycle hooks. `void` keeps the number that `push` returns from becoming the
  // result of `setup`.
  const used: T[] = []
  mount({ setup: () => void used.push(use()), template: '<div class="page page-current"><form><input /></form></div>' })
  return used[0] as T
}

beforeEach(() => {
  // Also drops answers set by an earlier test, such as the choice to try again.
  vi.resetAllMocks()
  signIn(2, { Name: '張雅婷' })
})

const nobody = {
  IsHarvoAccount: false,
  IsExternalBasicPhoneValidationPhone: false,
  IsExternalTypeHasBind: false,
  IsGuestMember: false,
}
const account = { ...nobody, IsHarvoAccount: true }
const guest = { ...account, IsGuestMember: true }
const proved = { IsExternalBasicPhoneValidationPhone: true }

// The proof of a number spares the code but not the password: a proved account still leads to the
// login page. The flag travels in the query as a string.
it.each([
  ['nobody’s', nobody, 'memberUpgradeValidPhone', 'false'],
  ['an account’s', account, 'memberUpgradePhoneMemberLogin', undefined],
  ['a proved account’s', { ...account, ...proved }, 'memberUpgradePhoneMemberLogin', undefined],
  ['a guest’s', guest, 'memberUpgradeValidPhone', 'true'],
])('leads on from a number that is %s', async (_, identity, page, isGuestMember) => {
  fakeBackEnd({ '/CheckInputPhoneInfo': () => success(identity) })
  const { phone, phoneLogin } = onPage(useLinkPhone)
  phone.text = '912345678'
  await phoneLogin()
  expect(openPage).toHaveBeenCalledExactlyOnceWith(page, {}, { query: { phoneNumber: '0912345678', isGuestMember } })
})

it('needs no code for a proved number, and no password for a guest', async () => {
  // The handler reads this variable at each request, so assigning it again below changes the
  // second lookup.
  let identity = { ...nobody, ...proved }
  const { to } = fakeBackEnd({
    '/CheckInputPhoneInfo': () => success(identity),
    '/ServiceAccountTransferToGuestNoPassword': () => success(tokens),
    '/Account/PersonalInfo': () => success({ Name: '王淑芬' }),
  })
  const first = onPage(useLinkPhone)
  first.phone.text = '0912345678'
  await first.phoneLogin()
  expect([first.isNewAccountOffered.value, first.hasMoved.value]).toEqual([true, false])

  identity = { ...guest, ...proved }
  const second = onPage(useLinkPhone)
  second.phone.text = '0912345678'
  await second.phoneLogin()
  expect([second.isNewAccountOffered.value, second.hasMoved.value]).toEqual([false, true])
  expect(to('/ServiceAccountTransfer')[0]?.body).toContain('"phone":"0912345678"')
  expect([store.loginType, store.personalInfo?.Name]).toEqual([3, '王淑芬'])
})

it('says which kind of account the number has already', async () => {
  fakeBackEnd({ '/CheckInputPhoneInfo': () => success({ ...guest, ...proved, IsExternalTypeHasBind: true }) })
  const { phone, phoneLogin } = onPage(useLinkPhone)
  phone.text = '0912345678'
  await phoneLogin()
  expect(vi.mocked($confirm).mock.calls[0]?.[0]).toMatchObject({ confirmText: expect.stringContaining('Facebook') })
  // `$confirm` has no answer set here, so nothing may be transferred.
  expect(store.loginType).toBe(2)
})

/** Enters the password of an existing account. */
async function enterPassword(login: ReturnType<typeof usePhoneMemberLogin>) {
  login.password.text = 'Rainy5678'
  await login.phoneLogin()
  // `explainFailure` starts a retry without awaiting it, so retries may still be running when
  // `phoneLogin` settles. Callers must have installed fake timers.
  await vi.advanceTimersByTimeAsync(1000)
}

it('offers another try twice, and then only another way', async () => {
  vi.useFakeTimers()
  const transfer = vi.fn(() => refused(500005, 500))
  fakeBackEnd({ '/ServiceAccountTransferToHasPhone': transfer })
  // Must equal the text of `General.ErrorButton`, since the choice is compared by its label.
  // Failures 1 and 2 then retry; failure 3 reaches `mostFailures` and shows the alert instead,
  // which makes three transfers and two choices.
  vi.mocked(showChoices).mockResolvedValue('再試一次')
  await enterPassword(onPage(() => usePhoneMemberLogin('0912345678')))
  expect(transfer).toHaveBeenCalledTimes(3)
  expect(showChoices).toHaveBeenCalledTimes(2)
  expect($alert).toHaveBeenCalledOnce()
  expect(store.loginType).toBe(2)
  vi.useRealTimers()
})

// Code 401000 is ambiguous, so `sendTransfer` looks the number up. If that works, the session is
// alive and the password was wrong. If the lookup and the token refresh are refused too, the
// session ends and the login type becomes null.
it.each([
  ['the password is wrong', () => success(account), '密碼錯誤', 2],
  ['the account has moved already', () => refused(401000), '', null],
])('asks what a refusal means: %s', async (_, identity, warning, loginType) => {
  vi.useFakeTimers()
  fakeBackEnd({
    '/ServiceAccountTransferToHasPhone': () => refused(401000),
    '/CheckInputPhoneInfo': identity,
    '/RefreshToken': () => refused(401000),
  })
  const login = onPage(() => usePhoneMemberLogin('0912345678'))
  await enterPassword(login)
  expect([login.password.warning, store.loginType]).toEqual([warning, loginType])
  vi.useRealTimers()
})

const steps = {
  'sending a code': async () => {
    // The composable sends the first code by itself; the test only has to wait.
    onPage(() => useUpgradeCode('guest', '0912345678'))
    await flushPromises()
  },
  'the sign-in by password': async () => {
    const login = onPage(() => usePhoneMemberLogin('0912345678'))
    login.password.text = 'Rainy5678'
    await login.phoneLogin()
  },
  'the transfer to a guest': async () => {
    const { phone, phoneLogin } = onPage(useLinkPhone)
    phone.text = '0912345678'
    await phoneLogin()
  },
  'the password reset': async () => {
    const { fields, submit } = onPage(() => useUpgradePassword('forgotten', '0912345678', 'token'))
    fields.password.text = fields.confirmation.text = 'Sunny1234'
    await submit()
  },
}

// Codes that have a meaning elsewhere: 401010, for example, is explained for a transfer to a new
// account, but not for a password sign-in.
it.each([
  ['sending a code', 401010],
  ['sending a code', 401000],
  ['the sign-in by password', 401010],
  ['the transfer to a guest', 401008],
  ['the password reset', 500005],
  ['the password reset', 401009],
] as const)("shows the general error, not another step's reason, when %s fails with %i", async (step, code) => {
  const refuse = () => refused(code)
  fakeBackEnd({
    '/SendSMSAuthenticateForGuest': refuse,
    '/ServiceAccountTransferToHasPhone': refuse,
    '/CheckInputPhoneInfo': () => success({ ...guest, ...proved }),
    '/ServiceAccountTransferToGuestNoPassword': refuse,
    '/ReNewPassword': refuse,
  })
  await steps[step]()
  expect($errorAlert).toHaveBeenCalledOnce()
  expect(showToptip).not.toHaveBeenCalled()
})

it("does not log the sign-up's event for the help link", async () => {
  fakeBackEnd({})
  // `needHelp` logs only if a page opened; without one, the missing event would prove nothing.
  vi.mocked(Browser).mockResolvedValue({} as never)
  await onPage(() => useUpgradeCode('guest', '0912345678')).sms.needHelp()
  expect(Browser).toHaveBeenCalledOnce()
  expect($firebaseLogEvent).not.toHaveBeenCalled()
})

it('moves nothing when somebody has registered the number meanwhile', async () => {
  // The page was opened for a new account, but the lookup now finds one, so no create request may
  // go out.
  const { to } = fakeBackEnd({ '/CheckInputPhoneInfo': () => success(account) })
  const { fields, submit, hasMoved } = onPage(() => useUpgradePassword('new', '0912345678', 'token'))
  fields.password.text = fields.confirmation.text = 'Sunny1234'
  await submit()
  expect(showToptip).toHaveBeenCalledWith('手機帳號重複註冊')
  expect([to('/ServiceAccountCreate'), hasMoved.value, store.loginType]).toEqual([[], false, 2])
})

it.each([
  ['has come, though its answer was lost', true, 'done', 0],
  ['has not come', false, null, 1],
])('tells the truth about a gift that %s', async (_, IsReceivedGift, shown, errors) => {
  const info = { Name: '張雅婷', Birthday: '1995-12-25 00:00:00', Gender: 'female', IsReceivedGift: false }
  signIn(3, info)
  const { to } = fakeBackEnd({
    '/UpdateServiceAccountTransferEndByAccountData': () => success(null),
    '/GetServiceAccountTransferGiftGuid'() {
      // Changes what the later profile request returns. With true, `receiveGift` finds the gift on
      // the account despite the error and ends with 'done'; with false it throws, so the sheet
      // stays null and one error shows.
      info.IsReceivedGift = IsReceivedGift
      return refused(500001, 500)
    },
    '/Account/PersonalInfo': () => success(info),
  })
  const { sheet, hasGift, confirmUpgrade } = onPage(() => useConfirmProfile({}))
  await confirmUpgrade()
  expect([sheet.value, hasGift.value]).toEqual([shown, IsReceivedGift])
  expect($errorAlert).toHaveBeenCalledTimes(errors)
  expect(to('/Update')[0]?.body).toBe('{"userName":"張雅婷","birthday":"1995-12-25","gender":"female"}')
})

// With the mark already set, a failed exchange isn't an error, but `hasGift` is true only if the
// exchange succeeded. A merged account doesn't even ask, hence 0 requests.
it.each([
  ['a new or guest account', {}, success(null), 1, true],
  ['a phone member whom the server refuses a second one', { wasPhoneMember: true }, refused(411005, 400), 1, false],
  ['a merged account', { isMerged: true }, success(null), 0, false],
])('handles the gift of %s that is marked as received', async (_, page, exchange, requests, shown) => {
  const info = { Name: '張雅婷', Birthday: '1995-12-25 00:00:00', Gender: 'female', IsReceivedGift: true }
  signIn(3, info)
  const { to } = fakeBackEnd({
    '/UpdateServiceAccountTransferEndByAccountData': () => success(null),
    '/GetServiceAccountTransferGiftGuid': () => success('G'),
    '/GetOfficialGiftByGUID': () => success([{ ListTicket: [{ Id: 1 }] }]),
    '/ExchangeOfficialGiftAndUpdateReceivedGift': () => exchange,
    '/Account/PersonalInfo': () => success(info),
  })
  const { hasGift, confirmUpgrade } = onPage(() => useConfirmProfile(page))
  await confirmUpgrade()
  expect([to('/ExchangeOfficialGift').length, hasGift.value]).toEqual([requests, shown])
  expect($errorAlert).not.toHaveBeenCalled()
})
