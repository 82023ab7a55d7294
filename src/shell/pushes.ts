import { showNotice } from '@/device/notice'
import { initPush } from '@/device/push'

/** Shows what arrives while the app is in front; otherwise the phone has shown it already. */
export const listenForPushes = () =>
  initPush({ android: { icon: 'iconss', iconColor: '#15beae' } }).addEventListener(
    'notification',
    ({ title = '', message = '', additionalData }) => {
      if (additionalData.foreground) void showNotice({ title, message })
    },
  )
