/*
 * Records the user's consent to the terms as a time in local storage, which the home page tour
 * checks before it opens.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { $localStorageCheck, $setLocalStorage } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'

const key = 'termsAgreementConsentTime'

/** The documents that the user must agree to: text keys and URLs. */
export const terms = [
  { name: 'Terms', page: `${EnvConfig.HelpUrl}dovrin/terms.html` },
  { name: 'Privacy', page: `${EnvConfig.HelpUrl}dovrin/legal/customer-benefits.html` },
  { name: 'PersonalData', page: `${EnvConfig.HelpUrl}dovrin/legal/customer-benefits.html?tab=rules-person` },
] as const

export const hasAgreedToTerms = () => $localStorageCheck(key)

export function agreeToTerms() {
  // Stored before the flag goes down, because `homePageGuide.canShow` needs both the consent and a
  // hidden agreement.
  $setLocalStorage(key, String(Date.now()))
  // Not awaited, so the agreement closes without waiting for analytics.
  void $firebaseLogEvent('條款同意完成')
  useAppStore().termsAgreementVisible = false
}
