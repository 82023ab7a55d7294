import { adSettingRequest } from '../hosts'
import { dataOf, requireSuccess } from '../http'
import { useAdvertisingStore } from '../store/advertising'
import type { AdSwitchSetting } from '../store/adSwitches'
import { useAppStore } from '../store/appStore'

const { member } = adSettingRequest

/** Loads what the member doesn't want to see. When that fails, what was last known holds. */
export async function loadAdSwitchSetting() {
  const answer = await member.get<{ AdSwitchSetting: AdSwitchSetting }>('/VipIdentity/UserView')
  useAppStore().setAdSwitchSetting(dataOf(answer).AdSwitchSetting)
  // The ads at hand were chosen for the old setting.
  useAdvertisingStore().resetAdvertising()
}

async function change(adSwitch: keyof AdSwitchSetting, to: 'Open' | 'Close') {
  requireSuccess(await member.post(`/VipIdentity/AdSwitch/${adSwitch}/${to}`))
  await loadAdSwitchSetting()
}

export const openHideOfficialActivity = () => change('HideOfficialActivity', 'Open')
export const closeHideOfficialActivity = () => change('HideOfficialActivity', 'Close')
export const openHideUserInterface = () => change('HideUserInterface', 'Open')
export const closeHideUserInterface = () => change('HideUserInterface', 'Close')
