import { shallowRef, watch } from 'vue'
import type { PushNotification } from '@/device/push/push'
import { changes } from '@/shell/page/useLoad'
import { textOf, textsOf } from '../browser/pageMessages'
import type { Values } from '../links/targets'
import type { PushFeature } from './features'

const latest = shallowRef<PushNotification['additionalData']>()

/** Tells the open pages about a push. Chat rooms hear of their many messages by themselves. */
export function announcePush({ additionalData }: PushNotification) {
  if (additionalData.FeatureName !== 'ChatRoom') changes.value++
  latest.value = { ...additionalData }
}

/** Some senders name a value and leave it empty. */
const filledTextsOf = (fields: unknown): Values =>
  Object.fromEntries(Object.entries(textsOf(fields)).filter(([, text]) => text))

/**
 * Calls the handler when a push about one of these features, or about anything, arrives while the app is open. For a page
 * that has to do more than to read again, which `useLoad` does anyway.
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
