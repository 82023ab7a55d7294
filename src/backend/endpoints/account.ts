import { $setLocalStorage } from '@/base/storage'
import { apiRequest } from '../hosts'
import { readMembership, storeMembership, type PersonalInfo } from '../membership'
import { useAppStore } from '../store/appStore'

const { member } = apiRequest

/** Loads what the member told about themselves into the sign-in record and the store; offline, the stored copy serves. */
export async function accountPersonalInfo() {
  const answer = await member.get<PersonalInfo>('/Account/PersonalInfo').catch(() => null)
  const record = readMembership()
  const personalInfo = answer?.data.Status === 1 ? answer.data.Data : null
  if (personalInfo && record?.loginType) {
    storeMembership({ ...record, personalInfo })
    if (personalInfo.PostalName) $setLocalStorage('deviceName', personalInfo.PostalName)
  }
  const store = useAppStore()
  store.setPersonalInfo()
  if (!store.personalInfo) throw new Error('No personal information')
  return store.personalInfo
}

export const accountCheckServiceAccountOrdersHasNotReadAndQuotedPrice = () =>
  member.get<boolean>('/v3.25/Account/CheckServiceAccountOrdersHasNotReadAndQuotedPrice')
