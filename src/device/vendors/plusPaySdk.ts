import type { PluginListenerHandle } from '@capacitor/core'
import { ownPlugin, succeeded } from '../platform'

/** An event from the wallet's own screens; `message` is the wallet account. */
export interface WalletEvent {
  action: 'onLogin' | 'onLogout' | 'onExitSDK'
  message?: string
}

/** A call that fails in the SDK rejects with an error whose `data` is `{ sdkStatusCode, errorCode }`. */
export interface PlusPayPlugin {
  configure(): Promise<void>
  clearData(): Promise<void>
  addListener(name: 'walletEvent', handler: (event: WalletEvent) => void): Promise<PluginListenerHandle>
  setUserInfo(user: { token: string; phone: string; carrier: string }): Promise<void>
  loginStatus(): Promise<{ result: boolean }>
  /** These three resolve once the wallet's screens are shown. */
  entrance(screen: { code: string }): Promise<void>
  urlSchemeHandle(link: { address: string }): Promise<void>
  notificationActionHandle(action: { functionId: string; param: string }): Promise<void>
  /** These two settle when the payment has ended. */
  goToPaymentConfirm(payment: { qrCode: string; extras: string[] }): Promise<{ callbackStateStatus?: string }>
  goToTransfer(transfer: {
    bankCode: string
    account: string
    amount: number
    memo: string
  }): Promise<{ message?: unknown }>
  forceDismissUI(): Promise<void>
}

export const PlusPay = ownPlugin<PlusPayPlugin>(
  'PlusPay',
  import.meta.env.VITE_PHONE_STAND_INS ? async () => (await import('./plusPaySdk.web')).plusPayStandIn : undefined,
)

/** The life cycle of the third-party e-wallet's SDK. Open its screens through `payments/wallet/plusPay.ts`. */
export const plusPaySdk = {
  configure: () => PlusPay.configure(),
  onEvent: (handler: (event: WalletEvent) => void) => PlusPay.addListener('walletEvent', handler),
  /** Signs out of the wallet. */
  clearData: () => succeeded(PlusPay.clearData()),
}
