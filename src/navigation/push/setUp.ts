import { $firebaseLogEvent } from '@/base/analytics'
import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { EnvConfig } from '@/base/env'
import { $versionCompare } from '@/base/formats'
import { lazy } from '@/base/lazy'
import { storeText } from '@/base/storage'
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
import { quietMoment } from '@/shell/notices/interruptions'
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
    .addEventListener('error', ({ message }) => testRegistration ?? onFailure(message))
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
  if (await requestPushPermission()) storeText(askedKey, 'true')
}

function onFailure(message: string) {
  if (!useAppStore().onLineType) return
  void registerWithoutToken()
  void tellFailure(message)
}

/** The back end identifies phones by their registration: without one, nobody could sign in. */
async function registerWithoutToken() {
  const { uuid } = await getDeviceInfo()
  if (['', uuid].includes($getLocalStorageControl('token'))) await registerPhone(uuid)
}

const toldKey = 'hasSeenPushHelp'

async function tellFailure(message: string) {
  const code = message === 'SERVICE_NOT_AVAILABLE' ? 'D01' : 'D02'
  if (code === 'D01') {
    if (localStorage.getItem(toldKey)) return // a phone without Google's services fails at every start
    storeText(toldKey, 'true')
  } else {
    logCrashMessage('[register debug] Push_Error')
    void $firebaseLogEvent('Push_Error', message)
  }
  const question = {
    confirmTitle: t(`ErrorCode.${code}.confirmTitle`),
    confirmText: t(`ErrorCode.${code}.confirmText`),
    confirmButton: t(`ErrorCode.${code}.confirmButton`),
    cancelButton: t(`ErrorCode.${code}.cancelButton`),
  }
  await quietMoment()
  if (await $confirm(question)) openInSystem(EnvConfig.PushHelpUrl)
}
