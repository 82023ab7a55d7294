/*
 * Switches two ad-hiding settings on the server and mirrors them in the app store. The four
 * exported switches go through one helper, which posts the change, stores the expected result and
 * then reloads the server's view. Both the change and the reload store settings through the same
 * function, so cached ads are dropped either way.
 */
import { adSettingRequest } from '../hosts'
import { dataOf } from '../http'
import { useAdvertisingStore } from '../store/advertising'
import type { AdSwitchSetting } from '../store/adSwitches'
import { useAppStore } from '../store/appStore'

const { member } = adSettingRequest

function keep(setting: AdSwitchSetting) {
  useAppStore().setAdSwitchSetting(setting)
  // The cached ads were selected under the old settings.
  useAdvertisingStore().resetAdvertising()
}

/** Loads the member's ad settings. On failure the last known settings stay. */
export async function loadAdSwitchSetting() {
  const answer = await member.get<{ AdSwitchSetting: AdSwitchSetting }>('/VipIdentity/UserView')
  keep(dataOf(answer).AdSwitchSetting)
}

async function change(adSwitch: keyof AdSwitchSetting, to: 'Open' | 'Close') {
  await member.post(`/VipIdentity/AdSwitch/${adSwitch}/${to}`, undefined, { resends: adSwitch })
  const { isHideOfficialActivityOpen: HideOfficialActivity, isHideUserInterfaceOpen: HideUserInterface } = useAppStore()
  // The computed key comes last so that it overrides the value read from the store: with both off,
  // opening `HideUserInterface` stores false and true.
  keep({ HideOfficialActivity, HideUserInterface, [adSwitch]: to === 'Open' })
  await loadAdSwitchSetting().catch(() => undefined) // the change itself has been made
}

export const openHideOfficialActivity = () => change('HideOfficialActivity', 'Open')
export const closeHideOfficialActivity = () => change('HideOfficialActivity', 'Close')
export const openHideUserInterface = () => change('HideUserInterface', 'Open')
export const closeHideUserInterface = () => change('HideUserInterface', 'Close')
