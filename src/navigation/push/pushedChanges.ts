import { watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { textOf, textsOf } from '../browser/pageMessages'
import type { Values } from '../links/targets'

/**
 * Calls the handler when a push about one of these features arrives while the app is open. For a page that would still
 * show the old state.
 */
export function onPushAbout(features: string[], handler: (values: Values) => unknown) {
  const store = useAppStore()
  watch(
    () => store.PushNotificationData?.additionalData,
    (push) => {
      if (!push) return
      const details = textsOf(push.Details)
      const feature = push.FeatureName === 'Default' ? details.FeatureName : textOf(push.FeatureName)
      if (feature && features.includes(feature)) void handler({ ...details, ...textsOf(push) })
    },
  )
}
