/*
 * Runs editPersonalInfo against a fake back end and compares the profile update it sends. The
 * stored profile and the buyer differ in the name alone, while the host's answer carries a third
 * version with another birthday. The expected body therefore shows where each field came from: the
 * name from the checkout, the rest from the host.
 */
import { beforeEach, expect, it } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import type { Checkout } from '../checkoutState'
import { editPersonalInfo } from './beforeOrdering'

const stored = { Name: '林怡君', Birthday: '1988-05-17 00:00:00', Gender: 'female' }
const buyer = { Name: '林小君', Birthday: stored.Birthday, Gender: stored.Gender }

beforeEach(() => {
  // The token is a second old and has nearly ten minutes left, so the session is current when the
  // profile is read.
  const clientCreateDate = Date.now() - 1000
  const dates = { clientCreateDate, clientExpireDate: clientCreateDate + 600_000 }
  storeMembership({ ...dates, AccessToken: 'x.y.z', accessTokenCheckVersion: '1', loginType: 3, personalInfo: stored })
  useAppStore().setPersonalInfo()
})

it.each([
  [
    'puts a new name into the profile that another phone has changed',
    success({ ...stored, Birthday: '1990-05-06' }),
    [{ userName: '林小君', birthday: '1990-05-06', gender: 'female' }],
  ],
  ['sends nothing while the profile is unknown: an old copy would undo that change', refused(500000, 500), []],
])('%s', async (_, account, expected) => {
  const { to } = fakeBackEnd({
    '/Account/PersonalInfo': () => account,
    '/UpdateServiceAccountTransferEndByAccountData': () => success(null),
  })
  await editPersonalInfo({ isBuyerChanged: true, buyer } as Checkout)
  expect(to('/UpdateServiceAccount').map(({ body }) => JSON.parse(body))).toEqual(expected)
})
