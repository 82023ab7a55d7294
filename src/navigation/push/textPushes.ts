import { $getLocalStorageControl } from '@/base/deviceRecord'
import { isPageIn } from '@/base/pagePaths'
import { loadAddedCommunities, loadCommunityList } from '@/backend/community/communityList'
import { appGetUserCommunityTabletList } from '@/backend/endpoints/households'
import { listFrom } from '@/backend/http'
import type { HouseholdTablet } from '@/backend/records/households'
import { useAppStore } from '@/backend/store/appStore'
import { $alert } from '@/shell/dialogs/dialogs'
import { outcomesTold } from '@/shell/dialogs/outcomes'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { activePage, openPage } from '@/shell/router/views'
import { offerHomeCommunity } from '../flows/homeCommunity'
import { openPageCode } from '../links/targets'
import { receiveTestPush } from './deliveryCheck'

// Legacy pushes have no feature name: their text is a command.

const ignore = () => undefined

/** Handles silent pushes that carry a token after "[notification]" or "[security]". */
export function receiveToken(message: string) {
  const [kind, token = ''] = message.split(']')
  if (kind === '[notification' && token) receiveTestPush(token)
  else if (kind === '[security') useAppStore().removeTabletStatus = { status: 'receive', token: message.slice(10) }
  else return false
  return true
}

async function tellHousehold({ id, tablet_note: tabletNote }: HouseholdTablet) {
  if (await offerHomeCommunity(id, tabletNote)) await openPage('adDetail', { BdId: '23032902' })
}

/** The management office has activated a household on this device. */
async function welcomeHousehold() {
  const store = useAppStore()
  const isTesting = isPageIn(activePage(), ['notificationCheck', 'notificationDesc'])
  // Households moved over from the previous device code aren't new.
  if (isTesting || store.renewDeviceStatus) return void (store.renewDeviceStatus = false)
  const code = $getLocalStorageControl('code')
  const [household] = await whileWaiting(appGetUserCommunityTabletList({ code }).then(listFrom)).catch(() => [])
  const reload = () => loadAddedCommunities().catch(ignore)
  if (!household) return reload()
  await outcomesTold()
  void tellHousehold(household)
  void reload()
  openPageCode('index', {}, { from: 'push' })
}

/** This device has lost a household. Its pages close once the list says so. */
async function tellEndOfBinding(message: string) {
  await outcomesTold()
  const reload = whileWaiting(loadCommunityList()).catch(ignore)
  $alert(message)
  await reload
}

export async function featureOldPush(message: string) {
  if (message === 'register_device') await welcomeHousehold()
  else if (message.startsWith('[綁定取消]')) await tellEndOfBinding(message)
}
