/*
 * Opens a shop page when the app is online; offline it shows a toast and logs nothing.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { openWebPage } from '@/shell/webPages'

/** Opens the storefront's list of consultations. */
export function openConsultationServices(category: string, label: string) {
  if (!useAppStore().onLineType) return $disconnectionShowToast()
  void $firebaseLogEvent(category, label)
  // The path is appended as it is, so the configured address must end in a slash.
  void openWebPage(`${EnvConfig.ECommerceWebURI}serviceList?regionId=0&category=6&mainTab=1`, { trusted: true })
}
