import { watch } from 'vue'
import { timeOf } from '@/base/dates'
import { isPageIn, type PageName } from '@/base/pagePaths'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'

export const alarmPages: PageName[] = ['BAalertList', 'BAalertDetail', 'cloudMachineAlarmList']

/** Some alarms are never closed. They hold back terms and updates no longer than this. */
const longestWait = 24 * 3600_000

/** Whether the app may cover the screen by itself: not while a recent alarm is open, nor over the alarms' own pages. */
export function mayInterrupt() {
  const isRecent = useOpenAlarms().list.some(({ time }) => !(Date.now() - timeOf(time) > longestWait))
  return !isRecent && !isPageIn(useAppStore().viewName, alarmPages)
}

/** For a dialog that nobody has asked for: resolves as soon as it may open. */
export async function quietMoment(isQuiet = mayInterrupt) {
  if (isQuiet()) return
  await new Promise<void>((resolve) => {
    const stop = watch(isQuiet, () => {
      stop()
      resolve()
    })
  })
}
