/*
 * Requests ads through the member client when signed in, otherwise the device client, and puts the
 * ads and their settings in the advertising store.
 */
import { adRequest } from '../hosts'
import { personContext } from '../serverDriven'
import { useAdvertisingStore, type AdSetting, type AdStorage } from '../store/advertising'
import { useAppStore } from '../store/appStore'

/** Loads the ads for this device and member. */
export async function appUserGetAd() {
  const answer = await adRequest[useAppStore().loginStatus ? 'member' : 'device'].post<{
    Ad2SpecificStyleMemberComponent: AdStorage
    Settings: AdSetting
  }>('/AppUser/GetAd', personContext(), { retryable: true })
  const { Data } = answer
  // Without data, the store keeps its earlier ads; the caller still gets the answer.
  if (Data) {
    const advertising = useAdvertisingStore()
    advertising.adStorage = Data.Ad2SpecificStyleMemberComponent
    advertising.adSetting = Data.Settings
  }
  return answer
}
