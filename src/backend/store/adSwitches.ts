import { computed } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'
import { state } from './state'

export interface AdSwitchSetting {
  HideOfficialActivity: boolean
  HideUserInterface: boolean
}

const key = 'AdSwitchSetting'

/** The member's ad settings. Persisted, so that they apply immediately at the next start. */
export function adSwitchState() {
  const [setting, setSetting] = state(parseRecord<AdSwitchSetting>(localStorage.getItem(key)))

  /** Without a setting, all ads show. */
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
