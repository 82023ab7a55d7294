import { $getLocalStorageControl } from '@/base/deviceRecord'
import { adRequest } from '../hosts'
import { useAdvertisingStore, type AdSetting, type AdStorage } from '../store/advertising'
import { useAppStore } from '../store/appStore'

/** Loads the ads for this phone and whoever is signed in. Where somebody is matters only without a community. */
export async function appUserGetAd() {
  const { loginStatus, comInfo, GPSPosition } = useAppStore()
  const position = comInfo?.length ? null : GPSPosition
  const answer = await adRequest[loginStatus ? 'member' : 'device'].post<{
    Ad2SpecificStyleMemberComponent: AdStorage
    Settings: AdSetting
  }>('/AppUser/GetAd', {
    UserCommunityList: comInfo ?? [],
    GPS: position ? { Latitude: position.lat, Longitude: position.lon } : undefined,
    LanguageCultureName: 'zh-TW',
    DeviceCode: $getLocalStorageControl('code'),
  })
  const { Status, Data } = answer.data
  if (Status === 1 && Data) {
    const advertising = useAdvertisingStore()
    advertising.setAdStorage(Data.Ad2SpecificStyleMemberComponent)
    advertising.setAdSetting(Data.Settings)
  }
  return answer
}
