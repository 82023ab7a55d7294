/*
 * Runs the app's endpoint functions against a sandbox in the same process and checks the answers,
 * the app's stores and the sandbox's world. Each test starts from a new state, signs a person in
 * with `open` and then makes the calls of a whole journey. The steps within a test build on one
 * another: codes, tokens and counts come from the call before. Refused calls are turned into plain
 * values, so that they can be compared like answers.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { accountPersonalInfo } from '../src/backend/endpoints/account.ts'
import { appUserGetAd } from '../src/backend/endpoints/ads.ts'
import { closeHideUserInterface, openHideUserInterface } from '../src/backend/endpoints/adSettings.ts'
import { verificationSendSMSAuthenticateForGuest } from '../src/backend/endpoints/buyers.ts'
import { verificationSMSAuthenticateForGuest } from '../src/backend/endpoints/buyers.ts'
import * as cities from '../src/backend/endpoints/cities.ts'
import * as households from '../src/backend/endpoints/households.ts'
import * as accounts from '../src/backend/endpoints/memberAccounts.ts'
import * as box from '../src/backend/endpoints/notificationBox.ts'
import * as signIn from '../src/backend/endpoints/signIn.ts'
import { errorCode } from '../src/backend/http.ts'
import { refreshNotificationUnreadCount } from '../src/backend/live/messageUnread.ts'
import { memberRecord, storeMembership, type MemberTokens } from '../src/backend/session/membership.ts'
import { useAdvertisingStore } from '../src/backend/store/advertising.ts'
import { useAppStore } from '../src/backend/store/appStore.ts'
import { connectSandbox, signInAs } from './inProcess.ts'
import type { State } from './state.ts'

// The app's own calls, answered by the hosts: what one side sends and reads is what the other takes and gives.

let state: State

const open = (person: string) => signInAs(state, person)

// `open` and `sentCode` read the variable when they are called, so they work on the state of the
// current test.
beforeEach(() => {
  state = connectSandbox()
})

/**
 * One store serves all tests of the file, unlike `state`. What a test needs in it is set by
 * signing in or by a call.
 */
const store = useAppStore()
const phone = { device: 'Android', model: 'Sandbox', uuid: '1' }
const registered = { ...phone, deviceCode: 'A' }
/**
 * Gives the newest code, so it must be read before another one is sent. Without any it is an empty
 * text.
 */
const sentCode = () => state.codes.sent.at(-1)?.code ?? ''
/**
 * A call that succeeds becomes 'accepted' and one that fails becomes its error code, so a refusal
 * doesn't end the test.
 */
const refusal = (call: Promise<unknown>) => call.then(() => 'accepted', errorCode)

/**
 * Does what follows a sign-in: the tokens are stored first, then the store works out its login
 * status from them. With null, the status alone is renewed.
 */
function become(tokens: MemberTokens | null) {
  if (tokens) storeMembership(memberRecord(tokens, { loginType: 3, version: '1' }))
  store.setLoginStatus()
}

const login = (phoneAccount: string, password: string) =>
  refusal(accounts.serviceAccountSetLogin({ ...phone, loginType: 'Harvo', phoneParam: { phoneAccount, password } }))

/** Proves a number by its SMS code, and gives what the next step asks for. */
async function prove(number: string) {
  // Two tokens are involved. The one that comes with the SMS is sent back with the code, and the
  // answer holds a second one. Both travel in the header `RegisterVerificationToken`, but each
  // with its own scheme name in front.
  const sent = await signIn.authenticationSendRegisterVerifictionCode({ phone: number })
  const headers = { RegisterVerificationToken: `RegisterVerificationToken ${sent.Data?.Token}` }
  const proved = await signIn.authenticationVerifictionCode({ code: sentCode() }, headers)
  return { RegisterVerificationToken: `SetPasswordVerificationToken ${proved.Data?.Token}` }
}

describe('phone accounts', () => {
  const about = { userName: '林小安', birthday: '2001-02-03', gender: 'other' }

  it('are created once for a proved number, and signed in by their password', async () => {
    open('visitor')
    const headers = await prove('0900111222')
    const account = { ...registered, ...about, recipientName: '', password: 'secret123' }
    // A function, so that the same account can be sent twice with the same proof: the first call
    // succeeds, the second must give 401000.
    const create = () => accounts.serviceAccountSetCreateNewPhone(account, headers)
    become((await create()).Data)
    expect(await accountPersonalInfo()).toMatchObject({ Name: '林小安', PhoneAccount: '0900111222', Gender: 'other' })
    expect(await refusal(create())).toBe(401000)

    expect(await login('0900111222', 'secret123')).toBe('accepted')
    // The two codes tell the cases apart: a known number with a wrong password gives 401000, a
    // number without an account gives 401008.
    expect(await login('0900111222', 'secret124')).toBe(401000)
    expect(await login('0900111223', 'secret123')).toBe(401008)
  })

  // Each row pairs a number with the flags that its answer must hold. `toMatchObject` leaves the
  // other fields of the answer unchecked.
  it.each([
    ['0900111222', { IsHarvoAccount: false, IsExternalBasicPhoneValidationPhone: false }],
    ['0977456456', { IsHarvoAccount: false, IsExternalBasicPhoneValidationPhone: true }],
    ['0912345678', { IsHarvoAccount: true, IsExternalTypeHasBind: true, IsGuestMember: false }],
    ['0966012012', { IsHarvoAccount: true, IsExternalTypeHasBind: false, IsGuestMember: true }],
  ])('tell an older member what can be done with the number %s', async (inputPhone, identity) => {
    open('jianhong')
    const { Data } = await accounts.serviceAccountSetCheckInputPhoneInfo({ inputPhone })
    expect(Data).toMatchObject(identity)
  })

  it('take over an older account with its households, and a gift waits at the end', async () => {
    open('yating')
    const password = 'secret123'
    const moveTo = (number: string, password: string) =>
      refusal(accounts.serviceAccountSetServiceAccountTransferToHasPhone({ ...registered, phone: number, password }))
    // The first number has no account yet, the second has one but gets a wrong password. Neither
    // attempt moves anything, so the journey can go on with a proved number.
    expect(await moveTo('0900111222', password)).toBe(401008)
    expect(await moveTo('0933667788', 'wrong')).toBe(401000)

    const headers = await prove('0900111222')
    const moved = await accounts.serviceAccountSetServiceAccountCreateNewPhoneTransfer(
      { ...registered, password },
      headers,
    )
    become(moved.Data)
    expect(await accountPersonalInfo()).toMatchObject({ Name: '張雅婷', IsServiceAccountTransferEnd: false })
    // An exact match: the new member, whose id is made from the number, is the only resident left,
    // so the older account no longer holds the household.
    expect(state.world.households.find(({ id }) => id === 901)?.residents).toEqual(['member-0900111222'])
    expect((await accounts.serviceAccountSetGetServiceAccountTransferList()).Data).toMatchObject([
      { ServiceAccountEMail: 'yating.chang@example.com' },
    ])

    // Until this call the account keeps the older name and the transfer counts as unfinished. It
    // sets the new details and ends the transfer, and the gift is asked for afterwards.
    await accounts.serviceAccountSetUpdateServiceAccountTransferEndByAccountData(about)
    expect(await accountPersonalInfo()).toMatchObject({ Name: '林小安', IsServiceAccountTransferEnd: true })
    const { Data } = await accounts.serviceAccountSetGetServiceAccountTransferGiftGuid()
    expect(state.world.gifts.map(({ guid }) => guid)).toContain(Data)
  })

  it('take the households that are activated on one phone to the next', async () => {
    open('zhiming')
    await households.validSerialSnLogin('QINGHE26')
    // The same person signs in again on the same state, which stands for the next phone. The
    // household activated before must still be in the list, and in this order.
    open('zhiming')
    const { Data } = await households.tabletGetUserCommunityTablet()
    expect(Data?.map(({ tablet_id }) => tablet_id)).toEqual([901, 601])
  })

  it('of guests open by an SMS code in place of a password, once', async () => {
    open('visitor')
    // The capitals are those of the request's fields, so the shorthand below can be used.
    const Phone = '0966012012'
    const { Data } = await verificationSendSMSAuthenticateForGuest({ Phone })
    const Code = sentCode()
    await verificationSMSAuthenticateForGuest({ Phone, Code, Jwt: Data?.Jwt ?? '', Source: 'DovrinApp' })
    // The elements are awaited from left to right. The first login uses the code up, so the
    // second, with the same code, is refused.
    expect([await login(Phone, Code), await login(Phone, Code)]).toEqual(['accepted', 401000])
  })
})

it('the message box is read page by page, and counts what is left', async () => {
  open('yijun')
  const first = (await box.notificationBoxVisit()).Data
  expect(first?.UnreadCount).toEqual({ Notice: 3, News: 1, Sharing: 0 })
  const [newest, second] = first?.Notices ?? []
  // The next page is asked for by the time of the last notice on the first one. Both pages are
  // full, with ten each.
  const older = await box.notificationBoxLoadNotices({ BeforeDateTime: first?.Notices?.at(-1)?.PushingTime ?? '' })
  expect([first?.Notices?.length, older.Data?.length]).toEqual([10, 10])
  if (!newest || !second) throw new Error('The message box is empty')

  // The counts are fetched into the store and read from there, in the order notices, news,
  // sharing.
  const counts = async () => {
    await refreshNotificationUnreadCount()
    return Object.values(store.CountUnread)
  }
  await box.notificationBoxReadNotification({ NotificationId: newest.Id })
  // Starts from 3, 1, 0. Reading one notice leaves 2, and removing another unread one leaves 1, so
  // removed messages no longer count.
  expect(await counts()).toEqual([2, 1, 0])
  await box.notificationBoxRemoveNotices({ NotificationIds: [second.Id] })
  expect(await counts()).toEqual([1, 1, 0])
  await box.notificationBoxReadAllNews()
  await box.notificationBoxRemoveAllNotices()
  expect(await counts()).toEqual([0, 0, 0])
  // An empty time asks for the newest page, which shows that the notices are gone and not merely
  // read.
  expect((await box.notificationBoxLoadNotices({ BeforeDateTime: '' })).Data).toEqual([])
})

it('ads stay away from members who have switched them off', async () => {
  const advertising = useAdvertisingStore()
  // Gives three answers at once: whether ads are hidden, whether there are ad cards and whether a
  // popup would show.
  const load = async () => {
    await appUserGetAd()
    return [store.isHideUserInterfaceOpen, advertising.adCardData.length > 0, advertising.currentModals().length > 0]
  }
  open('visitor')
  expect(await load()).toEqual([false, true, true])
  open('yijun')
  await openHideUserInterface()
  // Checked before the next load: switching the ads off must itself drop those already stored.
  expect(advertising.adStorage).toBeNull()
  expect(await load()).toEqual([true, false, false])
  await closeHideUserInterface()
  expect(await load()).toEqual([false, true, true])
})

it('cities and their areas are known to forms and to the storefront', async () => {
  open('visitor')
  await cities.cityAreaGetCityAreaData()
  expect(store.cityAreaData?.[0]?.area[0]).toEqual({ area: '中正區', Zip5: '100' })
  const taoyuan = (await cities.regionsGetCityList()).find(({ region_name }) => region_name === '桃園市')
  const areas = await cities.regionsGetAreaList({ region_id: taoyuan?.region_id ?? 0 })
  const { Data } = await cities.regionsGetCityByCoordinate({ lat: 25.01, lng: 121.21 })
  // The area found for the coordinate must be among those listed for 桃園市, so both calls have to
  // use the same ids.
  expect(areas.find(({ region_id }) => region_id === Data?.AreaId)?.region_name).toBe('中壢區')
})
