import { computed, ref } from 'vue'
import { $firebaseSetUserId, $firebaseSetUserProperty } from '@/base/analytics'
import { isPlainObject } from '@/base/data'
import { createRetry } from '@/base/retry'
import { $setLocalStorage, readStored } from '@/base/storage'
import { checkBuilder, refreshResidenceBuilder } from './builderCheck'
import { removeBuilderEnv, removeResidenceBuilder } from './builderTheme'
import { apiRequest } from '../hosts'
import { listFrom, url, type ApiResponse, type Id } from '../http'
import type { CommunityInfo, ProfileInfo } from '../records/households'
import { memberId, readMembership } from '../session/membership'
import { useAppStore } from '../store/appStore'
import { markSelected, storeCommunityList, type CommunityEntry } from '../store/communities'

const { device } = apiRequest

const ignore = () => undefined

async function requestCommunityList() {
  const answer = await device.get<(Omit<CommunityEntry, 'id'> & { id: Id })[]>('/Community/GetUserCommunityList')
  return listFrom(answer).map((entry) => ({ ...entry, id: String(entry.id) }))
}

const selectedId = () => useAppStore().comInfo?.find((entry) => entry.isSelectedCommunity)?.id

// Request counter, for ignoring stale responses.
let asked = 0
let newestAnswer = 0

/** What an empty list means. Before the first request, the storage tells. */
const emptyList = ref<'none' | 'loading' | 'unknown'>()

/**
 * Whether this phone has communities. "none" if the host has said so, also while it is asked again. While "loading", and
 * when "unknown" after a failure, say neither yes nor no, and before a "no" ask `findCommunity`.
 */
export const communityStatus = computed(() => {
  const { comInfo } = useAppStore()
  if (comInfo?.length) return 'some'
  return emptyList.value ?? (comInfo && localStorage.getItem('comInfo') !== null ? 'none' : 'loading')
})

/** Loads the list if the last request has failed or has no answer yet. */
export const loadMissedCommunities = () => asked !== newestAnswer && loadCommunityList().catch(ignore)
const retry = createRetry(loadMissedCommunities)

/** Loads this device's communities. Without `keepSelectedCommunity`, the default community is selected. */
export async function loadCommunityList({ keepSelectedCommunity = true } = {}) {
  const request = ++asked
  if (communityStatus.value !== 'none') emptyList.value = 'loading'
  const noteFailure = () => {
    retry.later()
    if (request === asked) emptyList.value = 'unknown'
  }
  const selectedBefore = selectedId()
  profileGetProfileInfo().catch(ignore)
  const list = await requestCommunityList().catch((failure: unknown) => {
    noteFailure()
    followStoredList()
    throw failure
  })
  if (request < newestAnswer) return
  newestAnswer = request
  emptyList.value = 'none'
  retry.end()

  // A community that the user picked during the request always stays selected.
  const selected = selectedId()
  const kept = keepSelectedCommunity || selected !== selectedBefore ? selected : undefined
  const chosen = list.find(({ id }) => id === kept) ?? list.find((entry) => entry.default_community)
  storeCommunityList(chosen ? markSelected(list, chosen.id) : list)
  followStoredList({ isResidence: !keepSelectedCommunity })
  isInfoCurrent = false
  communityMainGetCommunityInfo().catch(ignore)
}

/** After a household may have been added: until the host answers, an empty list is no "none", also after a restart. */
export function loadAddedCommunities() {
  if (!useAppStore().comInfo?.length) {
    localStorage.removeItem('comInfo')
    emptyList.value = 'loading'
  }
  return loadCommunityList()
}

/** Records about the phone's communities. */
const communityKeys = [
  'communityInfo',
  'defaultCommunityService',
  'disasterAlert',
  'informationStationUnread',
  'SmartLockerCommunityFunctionMap',
]

/** After the households have left this phone. A list that was requested before, and hasn't come, is ignored. */
export function forgetCommunities() {
  newestAnswer = ++asked
  emptyList.value = 'none'
  storeCommunityList([])
  communityKeys.forEach((key) => localStorage.removeItem(key))
  const store = useAppStore()
  store.informationStationUnread = false
  store.constructionList = []
  store.setComInfo()
  removeBuilderEnv()
  removeResidenceBuilder()
}

function followStoredList({ isResidence = false } = {}) {
  const store = useAppStore()
  store.setComInfo()
  const { comInfo, selectedCommunity, defaultCommunity } = store
  if (comInfo?.length) {
    void checkBuilder(selectedCommunity?.id, { isResidence: isResidence && selectedCommunity === defaultCommunity })
  } else {
    removeBuilderEnv()
    if (isResidence) removeResidenceBuilder()
  }
}

/** Whether the stored households are those of the last community list. */
let isInfoCurrent = true

/**
 * Stores the households, unless they have changed or left this phone since the request. Two endpoints return them, and
 * both write the same record.
 */
export async function keepCommunityInfo(request: Promise<ApiResponse<CommunityInfo[]>>) {
  const listBefore = newestAnswer
  const answer = await request
  if (listBefore === newestAnswer) isInfoCurrent = $setLocalStorage('communityInfo', JSON.stringify(listFrom(answer)))
  return answer
}

export const communityMainGetCommunityInfo = () => keepCommunityInfo(device.get('/CommunityMain/GetCommunityInfo'))

/** This device's households. The host is asked unless it has sent them since the last change. */
export async function readCommunityInfo() {
  const stored = readStored<CommunityInfo[]>('communityInfo')
  if (stored && isInfoCurrent) return stored
  try {
    return listFrom(await communityMainGetCommunityInfo())
  } catch (failure) {
    if (stored) return stored
    throw failure
  }
}

export async function communitySetUserDefaultCommunity(id: string) {
  await device.put(url`/Community/SetUserDefaultCommunity/${id}`, undefined, { resends: 'default community' })
  useAppStore().setDefaultCommunity(id)
  void refreshResidenceBuilder(id)
  // A list that was requested before, and hasn't come, would bring back the previous default community.
  if (asked !== newestAnswer) {
    newestAnswer = asked + 1
    loadCommunityList({ keepSelectedCommunity: false }).catch(ignore)
  }
}

export const storedProfile = () => readStored<ProfileInfo>('profileInfo')

function keepProfile(profile: ProfileInfo) {
  $setLocalStorage('profileInfo', JSON.stringify(profile))
  if (!profile.pinfo) return
  const id = String(profile.pinfo.a_uid ?? '').trim()
  void $firebaseSetUserId(id)
  void $firebaseSetUserProperty('member_id', id)
}

/** Loads the profile, falling back to the stored copy on failure. */
export async function profileGetProfileInfo(): Promise<ProfileInfo> {
  const member = memberId()
  const answer = await device.get<ProfileInfo>('/v4.0/Profile/GetProfileInfo').catch(() => null)
  // The member changed during the request, so this profile is the previous member's.
  if (memberId() !== member) return profileGetProfileInfo()
  const sent = answer && (answer.Data ?? {})
  // After an expired session, the back end still sends the former member's profile to this device.
  if (isPlainObject(sent) && readMembership()) keepProfile(sent)
  const profile = storedProfile()
  if (!profile) throw new Error('No profile')
  return profile
}
