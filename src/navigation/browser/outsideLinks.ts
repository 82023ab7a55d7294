import { $getLocalStorageControl } from '@/base/deviceRecord'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { isWeb, openInSystem, parseAddress } from '@/device/openAddress'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { t } from '../texts'

interface LinkOptions {
  isShowConfirm?: boolean
  confirmText?: string
}

/** Opens an address outside the app, once the person agrees to leave it. */
export async function openExternalLink(address: string, { isShowConfirm = true, confirmText }: LinkOptions = {}) {
  const open = () => openInSystem(address) || $showToast(t('Browser.InvalidLink'))
  if (isShowConfirm) await $confirm(confirmText ?? t('General.OpenExternalBrowserConfirmText'), open)
  else open()
}

/** What a form may ask for, by the query key that asks. */
function formValues() {
  const { defaultCommunity, loginStatus, personalInfo } = useAppStore()
  const member = loginStatus ? personalInfo : null
  return Object.entries({
    communityName: defaultCommunity?.community,
    name: member?.Name ?? '',
    phoneNumber: member?.Phone ?? '',
    email: member?.Email ?? '',
    deviceCode: $getLocalStorageControl('code'),
  })
}

/** Fills in a Google form: `?name=entry.12` becomes `?entry.12=` and the name. Other addresses stay as they are. */
export function fetchURL(address: string) {
  const url = parseAddress(address)
  // Another page of the same form sends it off at once, unseen.
  if (!url?.href.startsWith(EnvConfig.FormsUrl) || !url.pathname.endsWith('/viewform')) return address
  const { searchParams } = url
  const asked = formValues()
    .map(([key, value]) => ({ key, value, field: searchParams.get(key) }))
    .filter(({ field }) => field !== null)
  for (const { key, value, field } of asked) {
    searchParams.delete(key)
    if (field && value !== undefined) searchParams.set(field, value)
  }
  return url.href
}

/** Tells the storefront who has sent the buyer, unless the address does already. */
export function appendServiceReferralParams(address: string) {
  const url = parseAddress(address)
  const referral = Object.entries(useAppStore().serviceReferral).filter(([, value]) => value)
  if (!url || !isWeb(url) || !referral.length) return address
  for (const [name, value] of referral) if (!url.searchParams.has(name)) url.searchParams.set(name, String(value))
  return url.href
}
