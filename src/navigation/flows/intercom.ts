import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { getCommunityService } from '@/backend/endpoints/communities'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { launchApp } from '@/device/otherApps/otherApps'
import { $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { $noCommunityConfirm } from '@/shell/dialogs/invitations'
import { openPage } from '@/shell/router/views'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import type { Trust } from '@/shell/webPages'
import { t } from '../texts'

export const intercomPackage = 'com.zqt.intercom'

/** Opens our intercom app, passing the device code. The code is a secret, so the address is never logged. */
export async function startIntercom(task = '') {
  const address = `zqtintercomapp://fromDovrin?deviceCode=${$getLocalStorageControl('code')}${task && `;${task}`}`
  const { outcome } = await launchApp({ package: intercomPackage, address })
  logCrashMessage('Intercom app:', task, outcome)
  return outcome === 'launched'
}

/** Hands the signed-in account over to the intercom app. */
export async function goIntercom() {
  if (!(await startIntercom('handleSync=true'))) await openPage('intercomNoInstall')
}

/** Opens the intercom app for a community that has the service, or explains how to install the app. */
export async function openIntercom(comId: string) {
  if (!(await startIntercom(`comId=${comId}`))) await openPage('intercomNoInstall', { comId })
}

/** Anybody can write a link, but only the user may hand out the device code. */
export const allowsIntercom = ({ trusted }: Trust) => trusted || $confirm(t('Links.OpenIntercom'))

const intercomService = 16

/** Opens the intercom for the member's first community, or explains what is missing. */
export async function goIntercomPage(source: Trust): Promise<unknown> {
  const comId = useAppStore().comInfo?.[0]?.id
  if (!comId) return $noCommunityConfirm(() => goIntercomPage(source))
  const search = getCommunityService({ CommunityServiceTypeId: intercomService }).then(dataOf)
  const answer = await whileWaiting(search).catch(() => void $errorAlert(() => goIntercomPage(source)))
  if (!answer) return undefined
  const service = answer.CommunityServices?.find((entry) => String(entry.comId) === comId)
  if (!service?.isCheck) return openPage('intercomNoService')
  return (await allowsIntercom(source)) && openIntercom(comId)
}
