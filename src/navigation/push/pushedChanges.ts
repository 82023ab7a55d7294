import { shallowRef, watch } from 'vue'
import type { PushNotification } from '@/device/push/push'
import { textOf, textsOf } from '../browser/pageMessages'
import type { Values } from '../links/targets'
import type { PushFeature } from './features'

const latest = shallowRef<PushNotification['additionalData']>()

/** Tells the open pages about a push. */
export const announcePush = ({ additionalData }: PushNotification) => (latest.value = { ...additionalData })

/** Some senders name a value and leave it empty. */
const filledTextsOf = (fields: unknown): Values =>
  Object.fromEntries(Object.entries(textsOf(fields)).filter(([, text]) => text))

/**
 * Calls the handler when a push about one of these features, or about anything, arrives while the app is open. For a page
 * that would still show the old state.
 */
export const onPushAbout = (features: PushFeature[] | 'anything', handler: (values: Values) => unknown) =>
  watch(
    latest,
    (push) => {
      if (!push) return
      const details = filledTextsOf(push.Details)
      const feature = push.FeatureName === 'Default' ? details.FeatureName : textOf(push.FeatureName)
      if (features === 'anything' || features.some((name) => name === feature)) {
        void handler({ ...details, ...filledTextsOf(push) })
      }
    },
    { flush: 'sync' }, // two pushes may come at once
  )
