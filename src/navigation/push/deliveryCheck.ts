import { $sleep } from '@/base/data'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { $versionCompare } from '@/base/formats'
import { parseRecord, storePlain } from '@/base/storage'
import {
  deviceNotificationCheck,
  deviceNotificationFailCallback,
  deviceNotificationSuccessCallback,
} from '@/backend/endpoints/devices'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { getDeviceInfo } from '@/device/deviceInfo'
import { hasPushPermission } from '@/device/push/push'
import { $confirm } from '@/shell/dialogs/dialogs'
import { quietMoment } from '@/shell/notices/interruptions'
import { openInMainView } from '@/shell/router/screens'
import { activePage, openPage } from '@/shell/router/views'
import { t } from '../texts'

/** The token of the test request, and the token that arrived by push, if any. */
interface TestPush {
  Token: string
  ValidToken?: string
}

const waiting: ((token: string) => void)[] = []

export function receiveTestPush(token: string) {
  for (const take of waiting.splice(0)) take(token)
}

/** Resolves to the token of the next test push. Call it before the request: the push may overtake the response. */
export const nextTestPush = () => new Promise<string>((resolve) => waiting.push(resolve))

/** Requests a test push and waits for it. Rejects if the request fails. */
export async function awaitTestPush(seconds: number): Promise<TestPush> {
  const arrival = nextTestPush()
  const Token = dataOf(await deviceNotificationCheck())
  const ValidToken = await Promise.race([arrival, $sleep(seconds * 1000).then(() => undefined)])
  return { Token, ValidToken }
}

const key = 'pushCheckLog'

const keepResult = (status: boolean) =>
  storePlain(key, { checkVersion: useAppStore().version, status, checkTime: Date.now() })

async function reportFailure(Token: string) {
  const { model: Model } = await getDeviceInfo()
  const phone = { UUID: $getLocalStorageControl('uuid'), Model, Pushsn: $getLocalStorageControl('token') }
  return deviceNotificationFailCallback({ Token, ...phone })
}

/** Reports the test's result and stores it. */
export function concludeTest({ Token, ValidToken }: TestPush) {
  const status = ValidToken !== undefined
  const report = status ? deviceNotificationSuccessCallback({ Token, ValidToken }) : reportFailure(Token)
  report.catch(() => undefined)
  keepResult(status)
  return status
}

/** Whether pushes reach this phone. Rejects when the check request fails. */
const checkDelivery = async () => concludeTest(await awaitTestPush(14))

async function offerHelp(confirmText: string) {
  await quietMoment()
  if (['notificationCheck', 'notificationDesc'].includes(activePage())) return undefined // somebody is testing by hand
  const buttons = { confirmButton: t('PushCheck.GoToCheck'), cancelButton: t('General.UnderStand') }
  const isAccepted = await $confirm({ confirmText, ...buttons })
  if (isAccepted) await openInMainView(() => openPage('notificationCheck'))
  return isAccepted
}

async function indexNotificationCheck() {
  if (!(await hasPushPermission())) {
    if ((await offerHelp(t('PushCheck.SwitchedOff'))) === false) keepResult(false)
    return
  }
  // Without an answer nothing is known about this phone's pushes.
  const isDelivered = await checkDelivery().catch(() => true)
  if (!isDelivered) await offerHelp(t('PushCheck.NotDelivered'))
}

let checking: Promise<void> | null = null

/** Tests push delivery once per app version, for users with a community. */
export async function indexBackgroundPushCheck() {
  const { comInfo, loginType, renewDeviceStatus, version } = useAppStore()
  const checked = parseRecord<{ checkVersion?: string }>(localStorage.getItem(key))
  const isDue = !checked?.checkVersion || $versionCompare(version, checked.checkVersion) === 1
  if (!comInfo?.length || loginType === null || renewDeviceStatus || !isDue) return
  await (checking ??= indexNotificationCheck().finally(() => (checking = null)))
}
