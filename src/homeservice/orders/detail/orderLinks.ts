/*
 * Opens an order's web page or its carrier's tracking page outside the app, and copies texts with
 * a toast.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { url } from '@/backend/http'
import type { OrderSummary } from '@/backend/records/orders'
import { t } from '@/i18n/messages'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { copyWithToast } from '@/shell/dialogs/copyWithToast'

/**
 * Both fields are needed, because the address joins them: id 12 and number A7 end in `12-A7`.
 */
type OrderKey = Pick<OrderSummary, 'order_id' | 'order_sn'>

/** The order's page in the web shop. */
export const webOrderAddress = ({ order_id, order_sn }: OrderKey) =>
  EnvConfig.ECommerceWebURI + url`member/order/${order_id}-${order_sn}`

/** For what the app can't do. */
export const goWebOrder = (order: OrderKey) => openExternalLink(webOrderAddress(order))

/** Opens the carrier's tracking page. */
export function openLink(address: string) {
  // Returns before the logging, so a missing address counts no click.
  if (!address) return
  void $firebaseLogEvent('訂單詳情頁', 'button_開啟物流網站')
  void openExternalLink(address)
}

export function copyText(text: string, kind?: 'shipmentSn') {
  // Logged only when the caller marks the text as a shipment number; other copies leave no event.
  if (kind) void $firebaseLogEvent('訂單詳情頁', 'button_複製物流單號')
  return copyWithToast(text, t('General.CopySuccess'))
}
