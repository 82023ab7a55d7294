import type { PluginListenerHandle } from '@capacitor/core'
import { ownPlugin, succeeded } from '../platform'

/** An event from the wallet's own screens; `message` is the wallet account. */
export interface WalletEvent {
  action: 'onLogin' | 'onLogout' | 'onExitSDK'
  message?: string
}

interface PlusPayPlugin {
  configure(): Promise<void>
  clearData(): Promise<void>
  addListener(name: 'walletEvent', handler: (event: WalletEvent) => void): Promise<PluginListenerHandle>
}

const PlusPay = ownPlugin<PlusPayPlugin>('PlusPay')

/** The third-party e-wallet's SDK. */
export const plusPaySdk = {
  configure: () => PlusPay.configure(),
  onEvent: (handler: (event: WalletEvent) => void) => PlusPay.addListener('walletEvent', handler),
  /** Signs out of the wallet. */
  clearData: () => succeeded(PlusPay.clearData()),
}
