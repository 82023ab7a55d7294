import { computed, ref } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'

export interface AdSwitchSetting {
  HideOfficialActivity: boolean
  HideUserInterface: boolean
}

const key = 'AdSwitchSetting'

/** The member's ad settings. Persisted, so that they apply immediately at the next start. */
export function adSwitchState() {
  const setting = ref(parseRecord<AdSwitchSetting>(localStorage.getItem(key)))

  /** Without a setting, all ads show. */
  function setAdSwitchSetting(value: AdSwitchSetting | null) {
    setting.value = value
    if (value) storePlain(key, value)
    else localStorage.removeItem(key)
  }

  return {
    isHideOfficialActivityOpen: computed(() => setting.value?.HideOfficialActivity ?? false),
    isHideUserInterfaceOpen: computed(() => setting.value?.HideUserInterface ?? false),
    setAdSwitchSetting,
  }
}
