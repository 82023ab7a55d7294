import { onBeforeUnmount, onMounted, ref, useTemplateRef } from 'vue'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { openAd, type AdRequest } from '@/device/vendors/ads'
import { t } from '@/i18n/messages'
import { openWebPage } from '../webPages'

/** Shows an ad in the template ref `place`. The space is reserved while loading and collapses if no ad comes. */
export function useAd(kind: 'page' | 'banner', request: Omit<AdRequest, 'label'>) {
  const place = useTemplateRef<HTMLElement>('place')
  const state = ref<'awaited' | 'shown' | 'none'>('awaited')
  const ad = ref<ReturnType<typeof openAd>>()

  onMounted(() => {
    if (!place.value) return
    if (useAppStore().isHideUserInterfaceOpen) return void (state.value = 'none')
    const unit = EnvConfig.AdUnits + request.unit
    const onAnswer = (isEmpty: boolean) => (state.value = isEmpty ? 'none' : 'shown')
    ad.value = openAd(kind, place.value, { ...request, unit, label: t('General.Ad') }, onAnswer, openWebPage)
  })
  onBeforeUnmount(() => ad.value?.close())

  return { state, ad }
}
