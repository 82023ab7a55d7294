import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { getCommunityService } from '@/backend/endpoints/communities'
import { useAppStore } from '@/backend/store/appStore'
import { launchApp } from '@/device/otherApps/otherApps'
import { $noCommunityConfirm } from '@/shell/dialogs/invitations'
import { openPage } from '@/shell/router/views'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'

/** Opens the intercom app of the same maker, which knows the phone by its code. */
async function startIntercom(task: string) {
  const address = `zqtintercomapp://fromDovrin?deviceCode=${$getLocalStorageControl('code')};${task}`
  const { outcome } = await launchApp({ package: 'com.zqt.intercom', address })
  logCrashMessage('Intercom app:', task, outcome)
  return outcome === 'launched'
}

/** Lets the intercom app take over the account that is signed in here. */
export async function goIntercom() {
  if (!(await startIntercom('handleSync=true'))) await openPage('intercomNoInstall')
}

const intercomService = 16

/** Hands over to the intercom of the member's first community, or tells what is missing for it. */
export async function goIntercomPage() {
  const comId = useAppStore().comInfo?.[0]?.id
  if (!comId) return $noCommunityConfirm()
  const search = getCommunityService({ CommunityServiceTypeId: intercomService })
  const answer = await whileWaiting(search).catch(() => null)
  const service = answer?.data.Data?.CommunityServices?.find((entry) => entry.comId === comId)
  if (!service) return
  if (!service.isCheck) await openPage('intercomNoService')
  else if (!(await startIntercom(`comId=${comId}`))) await openPage('intercomNoInstall', { comId })
}
