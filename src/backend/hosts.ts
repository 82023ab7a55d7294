import { EnvConfig } from '@/base/env'
import { dropChatAuth, isChatTokenExpired, readChatAuth, storeChatAuth, type ChatAuth } from './live/chatAuth'
import { createClient, type TokenSource } from './client'
import { dataOf, isTokenRefused, type ApiFailure } from './http'
import { useAppStore } from './store/appStore'
import { deviceToken, memberToken } from './session/tokens'

const harvoAuth = (scheme: string) => (token: string) => ({ HarvoAuth: `${scheme} ${token}` })
const bearer = (handler: string) => (token: string) => ({
  authenticationscheme: handler,
  authorization: `Bearer ${token}`,
})

/** The device token, for requests that return a member's data: they fail if that member signs out meanwhile. */
const membersDeviceToken: TokenSource = { ...deviceToken, owner: memberToken.owner }

const byMember = { token: memberToken, headers: harvoAuth('CommunityUserToken'), renewsAfter: isTokenRefused }
const byDevice = { token: deviceToken, headers: harvoAuth('CommunityUser') }
const byBearingMember = { token: memberToken, headers: bearer('DovrinMemberAuthenticationHandler') }
const byBearingDevice = { token: deviceToken, headers: bearer('DovrinDeviceAuthenticationHandler') }

/** For services that authenticate the app by an API key. */
const byKey = (scheme: string, key: string) => ({
  token: { read: () => key, isDue: () => false, renew: () => Promise.resolve() },
  headers: (key: string) => ({ Authorization: `${scheme} ${key}` }),
})

const main = {
  callers: {
    member: byMember,
    memberOrAnonymous: { ...byMember, headers: harvoAuth('CommunityUserTokenOrAnonymous') },
    device: { ...byDevice, renewsAfter: isTokenRefused },
    membersDevice: { ...byDevice, token: membersDeviceToken, renewsAfter: isTokenRefused },
    open: null,
  },
  patches: ['POST', 'DELETE'],
  timeout: 20_000,
} satisfies Partial<Parameters<typeof createClient>[0]>

/** The main back end. */
export const apiRequest = createClient({ base: EnvConfig.DovrinCoreAPI, ...main })

/** The main back end's separate base URL for partner stores. */
export const receiveRequest = createClient({ base: EnvConfig.ReceiveUrl, ...main })

/** The comment threads of articles. */
export const discussionRequest = createClient({
  base: EnvConfig.DovrinCoreAPI,
  callers: { member: byMember, memberOrAnonymous: main.callers.memberOrAnonymous, open: null },
  patches: ['POST', 'PUT', 'DELETE'],
})

/** Sends the member's token when signed in, and the device token otherwise. */
export const bySignIn = () => (useAppStore().loginStatus ? apiRequest.member : apiRequest.device)

/** The storefront's back end. */
export const ecRequest = createClient({
  base: EnvConfig.ECommerceAPI,
  callers: {
    device: { token: membersDeviceToken, headers: (token) => ({ Authorization: token }), renewsAfter: isTokenRefused },
    open: null,
  },
  timeout: 30_000,
})

/** Phone accounts: sign-in, sign-up, and the upgrade from social accounts. A 401000 has many meanings here. */
export const memberAccountRequest = createClient({
  base: EnvConfig.ServiceAccountSetAPI,
  callers: { member: { ...byMember, renewsAfter: undefined }, device: byDevice },
  patches: ['POST'],
  timeout: 60_000,
})

/** This device's message box. */
export const notificationBoxRequest = createClient({
  base: EnvConfig.NotificationAPI,
  callers: { device: { ...byBearingDevice, renewsAfter: ({ status }) => status === 401 } },
  patches: ['POST'],
  timeout: 60_000,
})

/** Owners' meetings. Its responses have no envelope, and the token is renewed only after a 401. */
export const assemblyRequest = createClient({
  base: EnvConfig.CommunityActivityAPI,
  callers: {
    device: {
      token: { ...deviceToken, isDue: () => false },
      headers: bearer('DovrinAppCommunityUserAuthorization'),
      renewsAfter: ({ status }) => status === 401,
    },
  },
})

/** Returns the stored chat token, even if expired; fetches one if none is stored. */
export async function getChatAuthToken() {
  const stored = readChatAuth()
  if (stored) return stored.Token
  const auth = dataOf(await apiRequest.member.post<ChatAuth>('/Chat/Token', undefined, { retryable: true }))
  storeChatAuth(auth)
  return auth.Token
}

const chatToken: TokenSource = {
  ...memberToken,
  read() {
    const token = readChatAuth()?.Token
    if (!token) throw new Error('There is no chat token')
    return token
  },
  isDue: isChatTokenExpired,
  renew() {
    dropChatAuth()
    return getChatAuthToken()
  },
}

/** The chat service's REST API. Live events come through the hub. */
export const chatRequest = createClient({
  base: `${EnvConfig.ChatAPI}api/`,
  callers: {
    member: {
      token: chatToken,
      headers: (token) => ({ Authorization: `Bearer ${token}` }),
      renewsAfter: isTokenRefused,
    },
  },
})

/** Not all of the bill hosts' refusals have a code. */
const byResident = (header: string) => ({
  token: deviceToken,
  headers: (token: string) => ({ [header]: `Resident ${token}` }),
  renewsAfter: ({ status }: ApiFailure) => status === 401,
})

/** The standard bill host. */
export const billServiceRequest = createClient({
  base: EnvConfig.BillServiceAPI,
  callers: { resident: byResident('HarvoAuth') },
  patches: ['POST', 'PUT', 'DELETE'],
})

/** The bank-collection bill host. Its responses have no envelope. */
export const billServiceKGIRequest = createClient({
  base: EnvConfig.BillServiceKGIAPI,
  callers: { resident: byResident('Authorization') },
  patches: ['POST', 'PUT', 'DELETE'],
})

/** Builders' announcements and services. */
export const constructionRequest = createClient({
  base: EnvConfig.ConstructionAPI,
  callers: { device: byDevice },
  patches: ['POST', 'DELETE'],
})

export const adRequest = createClient({
  base: EnvConfig.AdAPI,
  callers: { member: byBearingMember, device: byBearingDevice },
  patches: ['POST', 'PUT', 'DELETE'],
})

/** The member's ad settings. */
export const adSettingRequest = createClient({
  base: EnvConfig.AdSettingAPI,
  callers: { member: byBearingMember },
  timeout: 60_000,
})

/** Lists of cities and areas. */
export const externalRequest = createClient({ base: EnvConfig.ExternalAPI, callers: { open: null } })

/** The postal code lookup. */
export const openDataRequest = createClient({
  base: EnvConfig.OpenDataAPI,
  callers: { open: null },
  versionless: true,
  timeout: 20_000,
})

/** The public-transport open-data service. Its caller signs each request. */
export const transportRequest = createClient({
  base: EnvConfig.transportDataBaseAddress,
  callers: { open: null },
  versionless: true,
})

/** The usage event log. */
export const eventLogRequest = createClient({
  base: EnvConfig.URECAPI,
  callers: { app: byKey('Bearer', EnvConfig.URECKey) },
  versionless: true,
})

/** The push vendor's REST API, for what its SDK doesn't do. */
export const pushVendorRequest = createClient({
  base: EnvConfig.InfobipAPI,
  callers: { app: byKey('App', EnvConfig.InfobipKey) },
  versionless: true,
})

/** Maintenance announcements. */
export const maintenanceRequest = createClient({
  base: EnvConfig.MaintenanceAnnouncementSystemUrl,
  callers: { app: byKey('ApiKey', EnvConfig.MaintenanceAnnouncementSystemKey) },
  versionless: true,
})
