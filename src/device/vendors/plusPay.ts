import type { PluginListenerHandle } from '@capacitor/core'
import { ownPlugin, succeeded } from '../platform'

/** What happens on the wallet's own screens; the message is the wallet's account. */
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

/** The SDK of the outside e-wallet. */
export const plusPaySdk = {
  configure: () => PlusPay.configure(),
  onEvent: (handler: (event: WalletEvent) => void) => PlusPay.addListener('walletEvent', handler),
  /** Forgets who is signed in to the wallet. */
  clearData: () => succeeded(PlusPay.clearData()),
}
