import { apiRequest, bySignIn } from '../hosts'

const { member, device, membersDevice, open } = apiRequest

/** The header holds the step's name, a space, and the token returned by the previous step. */
export type StepHeaders = Record<'RegisterVerificationToken', string>

export const authenticationPhoneAccountExist = (query: { phone: string }) =>
  device.get<{ AccountExist: boolean }>('/Authentication/PhoneAccount/Exist', query)

export const authenticationSendRegisterVerifictionCode = (body: { phone: string }) =>
  device.post<{ Token: string }>('/Authentication/SendRegisterVerifictionCode', body, { retryable: true })
export const authenticationVerifictionCode = (body: { code: string }, headers: StepHeaders) =>
  device.post<{ Token: string }>('/Authentication/VerifictionCode', body, { headers })

export const authenticationSendReSetPasswordVerifictionCode = (body: { phone: string }) =>
  device.post<{ Token: string }>('/Authentication/SendReSetPasswordVerifictionCode', body, { retryable: true })
export const authenticationVerifictionReSetPasswordCode = (body: { code: string }, headers: StepHeaders) =>
  device.post<{ Token: string }>('/Authentication/VerifictionReSetPasswordCode', body, { headers })
export const authenticationReNewPassword = (body: { password: string }, headers: StepHeaders) =>
  device.post('/Authentication/ReNewPassword', body, { headers })

// A 401000 means that the session has already ended.
const ending = { retryable: true, resends: true, renews: false }
const leaving = { ...ending, timeout: 10_000 } // a spinner blocks touches
/** Ends the session and takes all households off this phone. */
export const authenticationLogout = () => member.post('/v3/Authentication/Logout', undefined, leaving)
/** The same for a session that the app hasn't stored. */
export const authenticationLogoutBy = (accessToken: string) =>
  open.post('/v3/Authentication/Logout', undefined, {
    ...leaving,
    headers: { HarvoAuth: `CommunityUserToken ${accessToken}` },
  })
/** Ends the session; the households stay. */
export const authenticationApiLoginRemoveBind = (options: { resends?: boolean; renews?: boolean } = {}) =>
  bySignIn().delete('/v4/Authentication/apiLoginRemoveBind', undefined, { ...ending, ...options })

// OAuth codes that sign the member in to web sites.
export const authOAuthClient = (clientId: string) =>
  member.get<{ RedirectUri: string; Code: string }>('/Auth/OAuthClient', { 'OAuthClient.ClientId': clientId })
export const authenticationDovrinGetECToken = () =>
  membersDevice.get<{ OneTimeCode: string; UserInfo?: { ServiceAccountId: string } }>(
    '/v3.1/Authentication/DovrinGetECToken',
  )
/** Returns the URL of a page of the payment site. */
export const payLogin = (query: { location: string }) => membersDevice.get<string>('/Pay/Login', query)

/** Whether the member has ever been in a chat. */
export const chatUserExists = () => member.get<{ Exists: boolean }>('/Chat/UserExists')
