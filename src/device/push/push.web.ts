import { WebPlugin } from '@capacitor/core'
import { showNotice } from '../dialogs/notice'
import { simulatedSetting } from '../simulatedPhone'
import type { PushNotification } from './push'
import { receivePushes, streamAddress } from './pushStream'

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null
const text = (value: unknown) => (typeof value === 'string' ? value : undefined)

function readPush(json: string): PushNotification | undefined {
  try {
    const push: unknown = JSON.parse(json)
    if (!isRecord(push)) return undefined
    const data = isRecord(push.additionalData) ? push.additionalData : {}
    return {
      title: text(push.title),
      message: text(push.message),
      subtitle: text(push.subtitle),
      // false if the push launched the app
      additionalData: { ...data, foreground: data.foreground !== false },
    }
  } catch {
    return undefined
  }
}

/** The web implementation: an in-app banner replaces the system notification. */
class PushWeb extends WebPlugin {
  /** Always registers, even if no push can arrive, because the back end identifies devices by their registration. */
  async init() {
    const registrationId = await receivePushes('message', (json) => void this.receive(json))
    this.notifyListeners('registration', { registrationId }, true)
  }

  private async receive(json: string) {
    const push = readPush(json)
    if (!push) return
    const { title, message = '', additionalData } = push
    if (document.hidden && additionalData.foreground) {
      // a push without a title is silent
      if (title && !(await showNotice({ title, message }))) return
      additionalData.foreground = false
    }
    this.notifyListeners('notification', push, true)
  }

  async hasPermission() {
    return { isEnabled: Boolean(streamAddress) && !(await simulatedSetting('notifications'))?.isDenied }
  }

  async setBadge({ count }: { count: number }) {
    await navigator.setAppBadge(count)
  }
}

export const pushWeb = new PushWeb()
