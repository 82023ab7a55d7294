import { shallowRef, watch } from 'vue'
import type { PushNotification } from '@/device/push/push'
import { textOf, textsOf } from '../browser/pageMessages'
import type { Values } from '../links/targets'

const latest = shallowRef<PushNotification['additionalData']>()

/** Tells the open pages about a push. */
export const announcePush = ({ additionalData }: PushNotification) => (latest.value = { ...additionalData })

/**
 * Calls the handler when a push about one of these features, or about anything, arrives while the app is open. For a page
 * that would still show the old state.
 */
export const onPushAbout = (features: string[] | 'anything', handler: (values: Values) => unknown) =>
  watch(
    latest,
    (push) => {
      if (!push) return
      const details = textsOf(push.Details)
      const feature = push.FeatureName === 'Default' ? details.FeatureName : textOf(push.FeatureName)
      if (features === 'anything' || (feature && features.includes(feature))) {
        void handler({ ...details, ...textsOf(push) })
      }
    },
    { flush: 'sync' }, // two pushes may come at once
  )
