import { $firebaseSetUserId, $firebaseSetUserProperty } from '@/base/analytics'
import { $sleep } from '@/base/data'
import { $setLocalStorage, readStored, storePlain } from '@/base/storage'
import { checkBuilder, refreshResidenceBuilder } from './builderCheck'
import { removeBuilderEnv, removeResidenceBuilder } from './builderTheme'
import { apiRequest } from '../hosts'
import { dataOf, url, type ApiResponse, type Id } from '../http'
import { memberId } from '../session/membership'
import { useAppStore } from '../store/appStore'
import { markSelected, storeCommunityList, type CommunityEntry } from '../store/communities'

const { device } = apiRequest

const pocCommunityIds = [
  '16051002',
  '20091005',
  '21021001',
  '21021002',
  '21021003',
  '21021004',
  '21021005',
  '21021006',
  '21021007',
  '21021008',
  '21021009',
  '21021010',
]

const ignore = () => undefined

const selectedId = () => useAppStore().comInfo?.find((entry) => entry.isSelectedCommunity)?.id

// Requests are numbered: an answer that a newer one has overtaken changes nothing.
let asked = 0
let newestAnswer = 0

/** Loads this phone's communities. The one in use stays selected, or gives way to the default one if wished. */
export async function loadCommunityList({ keepSelectedCommunity = true } = {}) {
  const request = ++asked
  const selectedBefore = selectedId()
  profileGetProfileInfo().catch(ignore)
  const answer = await device
    .get<CommunityEntry[]>('/Community/GetUserCommunityList')
    .catch(async (failure: unknown) => {
      await followStoredList()
      throw failure
    })
  const { Status, Data: list } = answer.data
  if (Status !== 1 || !list || request < newestAnswer) return answer
  newestAnswer = request

  // A community picked while the answer was on its way stays selected in any case.
  const selected = selectedId()
  const kept = keepSelectedCommunity || selected !== selectedBefore ? selected : undefined
  const chosen = list.find(({ id }) => id === kept) ?? list.find((entry) => entry.default_community)
  storeCommunityList(chosen ? markSelected(list, chosen.id) : list)
  await followStoredList({ isResidence: !keepSelectedCommunity })
  communityMainGetCommunityInfo().catch(ignore)
  return answer
}

async function followStoredList({ isResidence = false } = {}) {
  const store = useAppStore()
  store.setComInfo()
  const list = store.comInfo ?? []
  store.setCommunityPoc(list.length > 0 && list.every(({ id }) => pocCommunityIds.includes(id)))
  await $sleep(100)
  const { selectedCommunity, defaultCommunity } = store
  if (list.length) {
    void checkBuilder(selectedCommunity?.id, { isResidence: isResidence && selectedCommunity === defaultCommunity })
  } else {
    removeBuilderEnv()
    if (isResidence) removeResidenceBuilder()
  }
}

/** A household of this phone, with the address to which services come. */
export interface CommunityInfo {
  Id: string
  Community: string
  TabletId: Id
  TabletNote: string
  City: string
  Area: string
  Address: string
  CommunityAddressList: { City: string; Area: string; Road: string }[]
}

/** Two hosts tell about the households, for one record of them. */
export function keepCommunityInfo(answer: ApiResponse<CommunityInfo[]>) {
  const { Status, Data } = answer.data
  if (Status === 1 && Data) $setLocalStorage('communityInfo', JSON.stringify(Data))
  return answer
}

export const communityMainGetCommunityInfo = async () =>
  keepCommunityInfo(await device.get('/CommunityMain/GetCommunityInfo'))

export async function communitySetUserDefaultCommunity(id: string) {
  const answer = await device.put(url`/Community/SetUserDefaultCommunity/${id}`)
  if (answer.data.Status === 1) {
    useAppStore().setDefaultCommunity(id)
    void refreshResidenceBuilder(id)
  }
  return answer
}

export interface ProfileHousehold {
  com_id: string
  community: string
  address: string
  tel: string
  tablet_id: Id
  tablet_note: string
  mobile_count: number
  carrier_count: number
}

/** Who is signed in on this phone, and its households. */
export interface ProfileInfo {
  pinfo?: {
    a_uid?: Id | null
    /** How the back end has the phone signed in, in the numbers of `LoginType`. */
    a_type?: Id | null
  }
  plist?: ProfileHousehold[]
}

function keepProfile(profile: ProfileInfo) {
  $setLocalStorage('profileInfo', JSON.stringify(profile))
  if (!profile.pinfo) return
  const id = String(profile.pinfo.a_uid ?? '').trim()
  void $firebaseSetUserId(id)
  void $firebaseSetUserProperty('member_id', id)
}

/** Loads the profile; when that fails, the stored copy serves. */
export async function profileGetProfileInfo(): Promise<ProfileInfo> {
  const member = memberId()
  const answer = await device.get<ProfileInfo>('/v4.0/Profile/GetProfileInfo').catch(() => null)
  // Somebody has signed in or out meanwhile, so this was about the one before.
  if (memberId() !== member) return profileGetProfileInfo()
  if (answer?.data.Status === 1) keepProfile(answer.data.Data ?? {})
  const profile = readStored<ProfileInfo>('profileInfo')
  if (!profile) throw new Error('No profile')
  return profile
}

/** Whether the committee's corner has something new. It stays so, without further requests, until it is read. */
export async function committeeUnread() {
  const store = useAppStore()
  if (localStorage.getItem('informationStationUnread') === 'true') {
    store.informationStationUnread = true
    return
  }
  const { HasUnread } = dataOf(await device.get<{ HasUnread: boolean }>('/v3.23/Committee/Unread'))
  store.informationStationUnread = HasUnread
  storePlain('informationStationUnread', HasUnread)
}
