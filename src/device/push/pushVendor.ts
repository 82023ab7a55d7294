import type { PluginListenerHandle } from '@capacitor/core'
import { ownPlugin } from '../platform'

interface Installation {
  pushRegistrationId?: string
  isPushRegistrationEnabled?: boolean
}

/** Whom the vendor takes this phone to belong to. */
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
  /** As the phone's system delivered it. */
  originalPayload?: { aps?: { alert?: { title?: string } } }
  /** `foreground`: it is to be seen while the app is in front too. */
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

/** Events wait for their first listener. */
interface PushVendorPlugin {
  init(options: VendorOptions): Promise<void>
  fetchInstallation(): Promise<Installation>
  saveInstallation(installation: Installation): Promise<void>
  fetchUser(): Promise<VendorUser>
  saveUser(user: VendorUser): Promise<void>
  /** Fails when the phone is linked to somebody else. */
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
