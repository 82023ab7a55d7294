import type { PluginListenerHandle } from '@capacitor/core'
import { ownPlugin } from '../platform'

interface Installation {
  pushRegistrationId?: string
  isPushRegistrationEnabled?: boolean
}

/** The member that the vendor links this device to. */
export interface MemberIdentity {
  phones: string[]
  externalUserId: string
}

export interface VendorUser extends Partial<MemberIdentity> {
  firstName?: string
  gender?: 'Male' | 'Female'
  /** 1988-05-17 */
  birthday?: string
  emails?: string[]
  customAttributes?: Record<string, string>
}

export interface VendorMessage {
  title?: string
  body: string
  /** The payload as the OS delivered it. */
  originalPayload?: { aps?: { alert?: { title?: string } } }
  /** `foreground`: show it while the app is open too. */
  customPayload?: { foreground?: boolean }
  browserUrl?: string
  webViewUrl?: string
  deeplink?: string
}

export interface VendorEvent {
  definitionId: string
  properties: Record<string, string | number>
}

interface VendorOptions {
  applicationCode: string
  geofencing: boolean
  keepsUserData: boolean
  android: { icon: string; iconColor: string; severalNotices: boolean }
  ios: { notificationTypes: ('alert' | 'badge' | 'sound')[]; handlesAllNotifications: boolean }
}

/** Events are buffered until the first listener is added. */
interface PushVendorPlugin {
  init(options: VendorOptions): Promise<void>
  fetchInstallation(): Promise<Installation>
  saveInstallation(installation: Installation): Promise<void>
  fetchUser(): Promise<VendorUser>
  saveUser(user: VendorUser): Promise<void>
  /** Rejects if the device is linked to another member. */
  personalize(identity: MemberIdentity): Promise<void>
  submitEvent(event: VendorEvent): Promise<void>
  addListener(
    name: 'messageReceived' | 'notificationTapped',
    handler: (message: VendorMessage) => void,
  ): Promise<PluginListenerHandle>
}

/** The push vendor's SDK. */
export const vendorSdk = ownPlugin<PushVendorPlugin>(
  'PushVendor',
  import.meta.env.VITE_PUSH_VENDOR_SDK ? async () => (await import('./pushVendor.web')).pushVendorWeb : undefined,
)
