/*
 * Builds what a phone needs to be signed in: tokens bound to a device and a member, and the local
 * storage of an app that has already been set up. `openSession` registers a new phone on each
 * call, signs the person in, and then derives the records from that phone and the world. For a
 * visitor it skips the sign-in and the member tokens, but still issues a device token.
 */
import { randomUUID } from 'node:crypto'
import app from '../package.json' with { type: 'json' }
import { adPopupClosed } from './ads.ts'
import { Refusal } from './endpoint.ts'
import type { State } from './state.ts'
import { registerDevice, signIn, type Device } from './world/devices.ts'
import { loginTypes, personalInfo, type Person } from './world/people.ts'
import { communityList, profileInfo } from './world/views.ts'
import { dateText, findPerson } from './world/world.ts'

/** What every successful sign-in and refresh answers. */
export function memberTokens({ tokens }: State, { code }: Device, { id }: Person) {
  const access = tokens.issue('member', code, id)
  const refresh = tokens.issue('refresh', code, id)
  return {
    AccessToken: access.text,
    RefreshToken: refresh.text,
    CreateDate: dateText(Date.now()),
    AccessTokenExpireDate: dateText(access.expires),
    RefreshTokenExpireDate: dateText(refresh.expires),
  }
}

/** Gives a person a registered phone and the local-storage records that the app would have written on it. */
export function openSession(state: State, personId: string) {
  const { world, tokens } = state
  const person = findPerson(world, personId)
  // Thrown before a phone is registered, so an unknown id leaves none behind.
  if (!person && personId !== 'visitor') throw new Refusal(400000, `There is no person ${personId}`)

  // A browser keeps its id under _capuid. With another one the app would take itself for a changed phone.
  const uuid = randomUUID()
  // The push id equals the uuid, so `_capuid`, `control.uuid` and `control.token` hold the same
  // text.
  const device = registerDevice(world, { uuid, pushId: uuid, platform: 'Android', model: 'Sandbox', system: '15' })
  // Must come before the records below, since the community list and the profile are read from
  // this device.
  if (person) signIn(world, device, person, person.loginType)
  const { text: deviceToken, expires } = tokens.issue('device', device.code)

  const now = Date.now()
  const answer = person && memberTokens(state, device, person)
  // Taken from the two dates in the answer, about 12 hours for a member token, and added to `now`
  // for the client's own expiry. Undefined for a visitor, whose record doesn't use it.
  const lifetime = answer && Date.parse(answer.AccessTokenExpireDate) - Date.parse(answer.CreateDate)
  const records = {
    Membership: answer
      ? {
          ...answer,
          loginType: person.loginType,
          accessTokenCheckVersion: app.version,
          clientCreateDate: now,
          clientExpireDate: now + Number(lifetime),
          personalInfo: personalInfo(person),
        }
      : { loginType: loginTypes.visitor },
    control: {
      register: 'yes',
      code: device.code,
      uuid,
      com_count: '',
      time: dateText(expires),
      token: device.pushId,
      device: device.platform,
      Ver: '',
      AuthorizationToken: deviceToken,
      SQLite_version: '',
      idfaV2: '',
      fcmToken: 'yes',
      model: '',
      modelVersion: '',
      mcc: '',
      mnc: '',
    },
    comInfo: communityList(world, device).map((entry) => ({ ...entry, isSelectedCommunity: entry.default_community })),
    profileInfo: profileInfo(world, device),
    adModalStatus: adPopupClosed,
  }
  // These two and `accountMail` are stored as plain text, while the records are stored as JSON.
  const localStorage: Record<string, string> = { _capuid: uuid, termsAgreementConsentTime: String(now) }
  if (person?.email && person.loginType !== loginTypes.phone) localStorage.accountMail = person.email
  for (const [key, record] of Object.entries(records)) localStorage[key] = JSON.stringify(record)
  return { localStorage }
}
