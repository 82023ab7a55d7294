import { useAppStore } from '@/backend/store/appStore'
import { isWeb, openInSystem, parseAddress } from '@/device/openAddress'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { t } from '../texts'

interface LinkOptions {
  isShowConfirm?: boolean
  confirmText?: string
}

/** Opens a URL outside the app, after a confirmation. */
export async function openExternalLink(address: string, { isShowConfirm = true, confirmText }: LinkOptions = {}) {
  if (isShowConfirm && !(await $confirm(confirmText ?? t('General.OpenExternalBrowserConfirmText')))) return
  if (!openInSystem(address)) $showToast(t('Browser.InvalidLink'))
}

/** Adds the referral parameters to a storefront URL, unless it has its own. */
export function appendServiceReferralParams(address: string) {
  const url = parseAddress(address)
  const referral = Object.entries(useAppStore().serviceReferral).filter(([, value]) => value)
  if (!url || !isWeb(url) || !referral.length) return address
  for (const [name, value] of referral) if (!url.searchParams.has(name)) url.searchParams.set(name, String(value))
  return url.href
}
