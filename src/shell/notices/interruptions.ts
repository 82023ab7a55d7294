import { watch } from 'vue'
import { isPageIn, type PageName } from '@/base/pagePaths'
import { isRecent } from '@/backend/live/alarmRecords'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { isAlarmOpen } from '../router/frontView'

export const alarmPages: PageName[] = ['BAalertList', 'BAalertDetail', 'cloudMachineAlarmList']

/** Whether the app may cover the screen by itself: not while a recent alarm is open, nor over the alarms' own pages. */
export const mayInterrupt = () => !useOpenAlarms().list.some(isRecent) && !isPageIn(useAppStore().viewName, alarmPages)

/** For a dialog that nobody has asked for: resolves as soon as it may open. */
export async function quietMoment(mayOpen = mayInterrupt) {
  const isQuiet = () => !isAlarmOpen.value && mayOpen()
  if (isQuiet()) return
  await new Promise<void>((resolve) => watch(isQuiet, () => resolve(), { once: true }))
}
