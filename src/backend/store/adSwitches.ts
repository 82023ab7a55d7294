import { computed } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'
import { state } from './state'

export interface AdSwitchSetting {
  HideOfficialActivity: boolean
  HideUserInterface: boolean
}

const key = 'AdSwitchSetting'

/** What the member doesn't want to see. It is stored, so that it holds from the first moment of the next start. */
export function adSwitchState() {
  const [setting, setSetting] = state(parseRecord<AdSwitchSetting>(localStorage.getItem(key)))

  /** Without a setting everything shows. */
  function setAdSwitchSetting(value: AdSwitchSetting | null) {
    setSetting(value)
    if (value) storePlain(key, value)
    else localStorage.removeItem(key)
  }

  return {
    isHideOfficialActivityOpen: computed(() => setting.value?.HideOfficialActivity ?? false),
    isHideUserInterfaceOpen: computed(() => setting.value?.HideUserInterface ?? false),
    setAdSwitchSetting,
  }
}
