import { isPlainObject } from '@/base/data'
import { $setLocalStorage } from '@/base/storage'
import { apiRequest } from '../hosts'
import { dataOf, listFrom } from '../http'
import { readMembership, storeMembership, type PersonalInfo } from '../session/membership'
import { useAppStore } from '../store/appStore'
import type { SavedAddress } from '../store/session'

const { member, open } = apiRequest

// Request counter, for ignoring stale responses: one could bring back the old PIN status.
let asked = 0
let newestAnswer = 0

/** Loads the member's personal info into the sign-in record. Rejects if it can't be loaded. */
export async function loadPersonalInfo() {
  const request = ++asked
  const personalInfo = dataOf(await member.get<PersonalInfo>('/Account/PersonalInfo'))
  if (!isPlainObject(personalInfo)) throw new Error('The personal information is unreadable')
  const record = readMembership()
  if (record?.loginType && request > newestAnswer) {
    newestAnswer = request
    storeMembership({ ...record, personalInfo })
    if (personalInfo.PostalName) $setLocalStorage('deviceName', personalInfo.PostalName)
  }
  return personalInfo
}

/** Loads the member's personal info into the sign-in record and the store. Falls back to the stored copy. */
export async function accountPersonalInfo() {
  await loadPersonalInfo().catch(() => undefined)
  const store = useAppStore()
  store.setPersonalInfo()
  if (!store.personalInfo) throw new Error('No personal information')
  return store.personalInfo
}

/** Saves the recipient name that the member's parcels are addressed to. */
export const accountSetPersonalPostalName = (body: { Name: string }) =>
  member.put('/Account/SetPersonalPostalName', body, { resends: true })
/** Turns parcel privacy on or off: only the member sees and collects their parcels. */
export const accountSetPersonalPostalPrivacy = (body: { Enable: boolean }) =>
  member.put('/Account/SetPersonalPostalPrivacy', body, { resends: true })
/** Turns e-mail notifications on or off. */
export const accountSetPersonalMailNotify = (body: { Enable: boolean }) =>
  member.put('/Account/SetPersonalMailNotify', body, { resends: true })
/** Uploads the profile picture, in the field `Pic`. */
export const accountPic = (form: FormData) => member.put('/Account/Pic', form, { resends: true })

export const accountChangePassword = (body: { Password: string; NewPassword: string }) =>
  member.post('/Account/ChangePassword', body)
export const accountDeleteAccountByCheckEcHasProcessOrder = (options?: { renews: boolean }) =>
  member.delete('/v3.21/Account/DeleteAccountByCheckEcHasProcessOrder', undefined, options)

// Changing the phone number takes three steps; each needs the token returned by the previous one.
export const accountEnterPasswordAgain = (body: { Password: string }) =>
  member.post<{ Token: string }>('/Account/EnterPasswordAgain', body, { retryable: true })
export const accountVerifyAccountPhone = (body: { Phone: string }, passwordToken: string) =>
  member.post<{ ChangePhoneToken: string }>('/Account/VerifyAccountPhone', body, {
    headers: { 'x-password-validation': passwordToken },
    retryable: true,
  })
export const accountChangeAccountPhone = (body: { VerificationCode: string; VerificationToken: string }) =>
  member.post<{ Success: boolean; FailCount: number; ChangePhoneToken?: string }>('/Account/ChangeAccountPhone', body)

/** Guests are accounts that were created by placing an order, and have no password. */
export const accountCheckIsGuestMemberByPhone = (query: { Phone: string }) =>
  open.get<{ IsGuestMember: boolean }>('/Account/CheckIsGuestMemberByPhone', query)
export const accountSetNewPasswordByGuest = (body: { Password: string }) =>
  member.post('/Account/SetNewPasswordByGuest', body)

/** Loads the member's address book into the store. */
export async function accountGetUserAddress() {
  const answer = await member.get<SavedAddress[]>('/Account/GetUserAddress')
  useAppStore().addressInfo = listFrom(answer)
  return answer
}
export const accountRegisterAddress = (body: Omit<SavedAddress, 'Id'>) => member.post('/Account/RegisterAddress', body)
/** With `IsDefault` -1 the address is deleted. */
export const accountEditRegisterAddress = (body: SavedAddress) =>
  member.post('/Account/EditRegisterAddress', body, { resends: body.IsDefault !== -1 })

export interface SavedCard {
  guid: string
  isDefault: boolean
  cardAssociation: string
  issueBank: string
  lastFour: string
}
/** The member's saved credit cards. */
export const payCards = () => member.get<{ cards: SavedCard[] }>('/v3/Pay/Cards')

/** Saved lists, such as order contacts or train routes. `type` names the list. */
export const accountGetPersonalFrequentlyUsed = <T>(type: string) =>
  member.get<T[]>('/Account/GetPersonalFrequentlyUsed', { FequentlyUsedType: type })
export const accountSetPersonalFrequentlyUsed = (type: string, Settings: object[]) =>
  member.put('/Account/SetPersonalFrequentlyUsed', { FrequentlyUsedType: type, Settings }, { resends: true })

/** How many points, coupons and favourite services the member has. */
export const accountGetServiceAccountInfoCount = () =>
  member.get<{ BonusCount: number; TicketCount: number; FavoritesCount: number }>(
    '/v3.25/Account/GetServiceAccountInfoCount',
  )
/** Whether an order has an unread quotation. */
export const accountCheckServiceAccountOrdersHasNotReadAndQuotedPrice = () =>
  member.get<boolean>('/v3.25/Account/CheckServiceAccountOrdersHasNotReadAndQuotedPrice')
/** The URL of the web page with the member's health measurements. */
export const accountHealthyMeasurement = () =>
  member.get<{ HealthyMeasurementUrl: string }>('/v3/Account/HealthyMeasurement')

/** What the member shares in discussions, and which events send them a push notification. */
export interface ShareSettings {
  HideMemberInformation: boolean
  FloorTagNotificationEnabled: boolean
  ReplyNotificationEnabled: boolean
  ReactNotificationEnabled: boolean
}

export const getDiscussionShareSettings = () => member.get<ShareSettings>('/v3.34/Discussion/ShareSettings')
export const putDiscussionShareSettings = (body: ShareSettings) =>
  member.put('/v3.34/Discussion/ShareSettings', body, { resends: true })
