import { ref, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'

export const viewSelectors = {
  main: '#main-view',
  serviceScreen: '#service-screen .view',
  loginScreen: '#memberlogin-screen .view',
  alarmScreen: '#alarm-screen .view',
}
export type ViewName = keyof typeof viewSelectors
export type ScreenName = Exclude<ViewName, 'main'>

/** Whether a tapped alarm covers everything else. */
export const isAlarmOpen = ref(false)

/** For what belongs below an alarm. */
export async function alarmClosed() {
  if (!isAlarmOpen.value) return
  await new Promise<void>((resolve) => watch(isAlarmOpen, () => resolve(), { once: true }))
}

/**
 * Settles like the work, but not while an alarm covers the page that it belongs to: what follows, such as a message, a
 * question or the next page, would cover the alarm.
 */
export async function settledBelowAlarm<T>(work: Promise<T>) {
  try {
    return await work
  } finally {
    await alarmClosed()
  }
}

/** The visible view: each covers those before it in the list above. */
export function frontView(): ViewName {
  const { loginPageOpen, servicePageOpen } = useAppStore()
  if (isAlarmOpen.value) return 'alarmScreen'
  return loginPageOpen ? 'loginScreen' : servicePageOpen ? 'serviceScreen' : 'main'
}

/** The view that contains the element. */
export const viewOf = (element: Element) =>
  (Object.keys(viewSelectors) as ViewName[]).find((name) => element.closest(viewSelectors[name])) ?? 'main'
