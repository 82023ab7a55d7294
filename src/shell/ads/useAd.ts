import { onMounted, ref, useTemplateRef } from 'vue'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { showAd, type AdRequest } from '@/device/vendors/ads'
import { t } from '@/i18n/messages'
import { openWebPage } from '../webPages'

/** Shows an ad in the template ref `place`. The space is reserved while loading and collapses if no ad comes. */
export function useAd(request: Omit<AdRequest, 'label'>) {
  const place = useTemplateRef<HTMLElement>('place')
  const state = ref<'awaited' | 'shown' | 'none'>('awaited')

  onMounted(async () => {
    if (!place.value) return
    if (useAppStore().isHideUserInterfaceOpen) return void (state.value = 'none')
    const unit = EnvConfig.AdUnits + request.unit
    const isShown = await showAd(place.value, { ...request, unit, label: t('General.Ad') }, openWebPage)
    state.value = isShown ? 'shown' : 'none'
  })

  return state
}
