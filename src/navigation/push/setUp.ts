import { $firebaseLogEvent } from '@/base/analytics'
import { logCrashMessage } from '@/base/crashLog'
import { EnvConfig } from '@/base/env'
import { $versionCompare } from '@/base/formats'
import { lazy } from '@/base/lazy'
import { useAppStore } from '@/backend/store/appStore'
import { getDeviceInfo } from '@/device/deviceInfo'
import { openInSystem } from '@/device/openAddress'
import { platform } from '@/device/platform'
import {
  clearBadge,
  createPushChannel,
  deletePushChannel,
  hasPushPermission,
  initPush,
  requestPushPermission,
} from '@/device/push/push'
import { $confirm } from '@/shell/dialogs/dialogs'
import { t } from '../texts'
import { registerPhone } from './registration'

const pushInfo = lazy(async () => (await import('./receipt')).pushInfo)

const formerChannels = ['PushPluginChannel', 'default-channel-id', 'fcm_fallback_notification_channel']

/** Set while the self-test handles the registration instead of the app. */
let testRegistration: ((registrationId: string) => unknown) | undefined

function startPushPlugin() {
  initPush({ android: { icon: 'iconss', iconColor: '#15beae' } })
    .addEventListener('registration', ({ registrationId }) => void (testRegistration ?? registerPhone)(registrationId))
    .addEventListener('notification', (notification) => void pushInfo(notification))
    .addEventListener('error', ({ message }) => testRegistration ?? tellFailure(message))
}

/** Starts receiving pushes and registers the device. Calling it again starts over. */
export function handleNotification() {
  void createPushChannel({ id: 'PlusPayChannel', description: '全盈+PAY 通知', importance: 4, vibration: true })
  startPushPlugin()
  for (const id of formerChannels) void deletePushChannel(id)
  void askForPermission()
  void clearBadge()
}

/** Restarts the push plugin for the self-test, which gets the push token until it calls the returned function. */
export function restartPushPlugin(onRegistration: (registrationId: string) => unknown) {
  testRegistration = onRegistration
  startPushPlugin()
  return () => void (testRegistration = undefined)
}

const askedKey = 'requestPostNotificationPermission'

/** Only Android 13+ needs the request; iOS prompts by itself. */
async function askForPermission() {
  if (platform !== 'android' || localStorage.getItem(askedKey)) return
  if ($versionCompare((await getDeviceInfo()).osVersion, '13') < 0 || (await hasPushPermission())) return
  if (await requestPushPermission()) localStorage.setItem(askedKey, 'true')
}

function tellFailure(message: string) {
  if (!useAppStore().onLineType) return
  const code = message === 'SERVICE_NOT_AVAILABLE' ? 'D01' : 'D02'
  void $confirm(
    {
      confirmTitle: t(`ErrorCode.${code}.confirmTitle`),
      confirmText: t(`ErrorCode.${code}.confirmText`),
      confirmButton: t(`ErrorCode.${code}.confirmButton`),
      cancelButton: t(`ErrorCode.${code}.cancelButton`),
    },
    () => openInSystem(EnvConfig.PushHelpUrl),
  )
  if (code === 'D01') return
  logCrashMessage('[register debug] Push_Error')
  void $firebaseLogEvent('Push_Error', message)
}
