import { WebPlugin } from '@capacitor/core'
import { getDeviceInfo } from './deviceInfo'
import { showNotice } from './notice'
import type { PushNotification } from './push'

const streamAddress = import.meta.env.VITE_PUSH_STREAM
const retryTime = 10_000

const isRecord = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null
const text = (value: unknown) => (typeof value === 'string' ? value : undefined)

function readPush(json: string, foreground: boolean): PushNotification | undefined {
  try {
    const push: unknown = JSON.parse(json)
    if (!isRecord(push)) return undefined
    const data = isRecord(push.additionalData) ? push.additionalData : {}
    return {
      title: text(push.title),
      message: text(push.message),
      subtitle: text(push.subtitle),
      additionalData: { ...data, foreground },
    }
  } catch {
    return undefined
  }
}

/** Where no phone brings pushes, an event stream does; a notice at the top stands in for the phone's own list. */
class BrowserPush extends WebPlugin {
  private stream?: EventSource

  /** The back end knows a device by its registration, so there is one even where no push ever comes. */
  async init() {
    if (streamAddress && !this.stream) this.listen(streamAddress)
    const { uuid } = await getDeviceInfo()
    this.notifyListeners('registration', { registrationId: uuid }, true)
  }

  private listen(address: string) {
    const stream = new EventSource(address)
    this.stream = stream
    stream.addEventListener('message', ({ data }) => void this.receive(String(data)))
    stream.addEventListener('error', () => {
      // a lost connection comes back by itself, a refused one doesn't
      if (stream.readyState === EventSource.CLOSED) setTimeout(() => this.listen(address), retryTime)
    })
  }

  private async receive(json: string) {
    const push = readPush(json, !document.hidden)
    if (!push) return
    const { title = '', message = '' } = push
    if (push.additionalData.foreground || (await showNotice({ title, message })))
      this.notifyListeners('notification', push, true)
  }

  hasPermission() {
    return { isEnabled: Boolean(streamAddress) }
  }

  async setBadge({ count }: { count: number }) {
    await navigator.setAppBadge(count)
  }
}

export const browserPush = new BrowserPush()
