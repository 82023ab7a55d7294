import { mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership, type LoginType } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { showToptip } from '@/ui/topTip'
import { openPage } from '@/shell/router/views'
import { useConfirmProfile } from './useConfirmProfile'
import { useLinkPhone } from './useLinkPhone'
import { usePhoneMemberLogin } from './usePhoneMemberLogin'
import { useUpgradePassword } from './useUpgradePassword'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/ui/topTip')
vi.mock('@/shell/router/screens')
vi.mock('@/shell/router/views', () => ({ openPage: vi.fn(), frontRouter: () => ({ view: { el: document.body } }) }))
vi.mock('@/navigation/browser/browser')

const store = useAppStore()
const tokens = {
  AccessToken: 'a.b.c',
  RefreshToken: 'refresh',
  CreateDate: '2020-01-01 10:00:00',
  AccessTokenExpireDate: '2020-01-01 12:00:00',
  RefreshTokenExpireDate: '2020-03-01 10:00:00',
}

function signIn(loginType: LoginType, personalInfo = {}) {
  const clientCreateDate = Date.now() - 1000
  const dates = { clientCreateDate, clientExpireDate: clientCreateDate + 600_000 }
  storeMembership({ ...tokens, ...dates, AccessToken: 'x.y.z', accessTokenCheckVersion: '1', loginType, personalInfo })
  store.setLoginStatus()
  store.setPersonalInfo()
}

/** What a page uses, on a page. */
function onPage<T>(use: () => T) {
  const used: T[] = []
  mount({ setup: () => void used.push(use()), template: '<div class="page"><form><input /></form></div>' })
  return used[0] as T
}

beforeEach(() => {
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
  expect(store.loginType).toBe(2)
})

/** Enters the password of an account that is in use. */
async function enterPassword(login: ReturnType<typeof usePhoneMemberLogin>) {
  login.password.text = 'Rainy5678'
  await login.phoneLogin()
  await vi.advanceTimersByTimeAsync(1000)
}

it('offers another try twice, and then only another way', async () => {
  vi.useFakeTimers()
  fakeBackEnd({ '/ServiceAccountTransferToHasPhone': () => refused(500005, 500) })
  const login = onPage(() => usePhoneMemberLogin('0912345678'))
  for (const [questions, farewells] of [
    [1, 0],
    [2, 0],
    [2, 1],
  ]) {
    await enterPassword(login)
    expect($confirm).toHaveBeenCalledTimes(questions ?? 0)
    expect($alert).toHaveBeenCalledTimes(farewells ?? 0)
  }
  expect(store.loginType).toBe(2)
  vi.useRealTimers()
})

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

it('moves nothing when somebody has registered the number meanwhile', async () => {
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
  signIn(3, { Name: '張雅婷', Birthday: '1995-12-25 00:00:00', Gender: 'female', IsReceivedGift: false })
  const { to } = fakeBackEnd({
    '/UpdateServiceAccountTransferEndByAccountData': () => success(null),
    '/GetServiceAccountTransferGiftGuid': () => refused(500001, 500),
    '/Account/PersonalInfo': () => success({ Name: '張雅婷', IsReceivedGift }),
  })
  const { sheet, hasGift, confirmUpgrade } = onPage(() => useConfirmProfile({}))
  await confirmUpgrade()
  expect([sheet.value, hasGift.value]).toEqual([shown, IsReceivedGift])
  expect($errorAlert).toHaveBeenCalledTimes(errors)
  expect(to('/Update')[0]?.body).toBe('{"userName":"張雅婷","birthday":"1995-12-25","gender":"female"}')
})
