/*
 * Stands in for the vendor's SDK in a browser: user data goes over HTTP to the configured address,
 * and messages arrive as `vendor` events of the shared push stream. The device's uuid identifies
 * it on both ways. Events are retained until a listener takes them, so `init` may run before
 * listeners are added.
 */
import { WebPlugin } from '@capacitor/core'
import { getDeviceInfo } from '../deviceInfo'
import { showNotice } from '../dialogs/notice'
import { receivePushes } from './pushStream'
import type { MemberIdentity, VendorMessage, VendorUser } from './pushVendor'

async function callUser(method: 'GET' | 'PUT', user?: VendorUser) {
  const { uuid } = await getDeviceInfo()
  const response = await fetch(`${import.meta.env.VITE_PUSH_VENDOR_SDK}${uuid}/user`, {
    method,
    headers: { 'Content-Type': 'application/json' },
    body: user && JSON.stringify({ user }),
  })
  if (!response.ok) throw new Error(`The push vendor answers ${response.status}`)
  return (await response.json()) as VendorUser
}

/** The web implementation of the vendor's SDK, backed by the sandbox. */
class PushVendorWeb extends WebPlugin {
  async init() {
    await receivePushes('vendor', (json) => void this.receive(JSON.parse(json) as VendorMessage))
  }

  private async receive(message: VendorMessage) {
    // A visible page gets the message directly; on a hidden one it counts as tapped only if
    // `showNotice` resolves to a truthy value.
    if (!document.hidden) this.notifyListeners('messageReceived', message, true)
    else if (await showNotice({ title: message.title ?? '', message: message.body }))
      this.notifyListeners('notificationTapped', message, true)
  }

  async fetchInstallation() {
    return { pushRegistrationId: (await getDeviceInfo()).uuid }
  }

  fetchUser() {
    return callUser('GET')
  }

  async saveUser(user: VendorUser) {
    await callUser('PUT', user)
  }

  async personalize(identity: MemberIdentity) {
    const user = await this.fetchUser()
    if (user.externalUserId && user.externalUserId !== identity.externalUserId)
      throw new Error('Somebody else is linked')
    // Spread order matters: the new phones and id replace the stored ones, while other fields,
    // such as emails, are sent back unchanged.
    await this.saveUser({ ...user, ...identity })
  }
}

export const pushVendorWeb = new PushVendorWeb()
