import { ref } from 'vue'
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

/** The visible view: each covers those before it in the list above. */
export function frontView(): ViewName {
  const { loginPageOpen, servicePageOpen } = useAppStore()
  if (isAlarmOpen.value) return 'alarmScreen'
  return loginPageOpen ? 'loginScreen' : servicePageOpen ? 'serviceScreen' : 'main'
}

/** The view that contains the element. */
export const viewOf = (element: Element) =>
  (Object.keys(viewSelectors) as ViewName[]).find((name) => element.closest(viewSelectors[name])) ?? 'main'
