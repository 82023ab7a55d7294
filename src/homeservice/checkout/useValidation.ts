import { showChoices } from '@/device/dialogs/dialogs'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { tipOverTitle } from '@/ui/topTip'
import { alertOutOfRegion } from '../address/alertOutOfRegion'
import { hasHousehold } from '../coverage/coverage'
import type { Checkout } from './checkoutState'
import { sectionOf } from './checkoutSections'
import { t } from './texts'
import { findFaults } from './validation'

/** Resolves to whether the user would rather activate a household than change the address. */
async function reportRegion() {
  // Nobody is sent to activate a household that they may have.
  if (await hasHousehold().catch(() => true)) {
    await alertOutOfRegion()
    return false
  }
  // Not `$confirm`, which would take dismissing the dialog for the wish to leave.
  const activate = t('ServiceCheckout.CheckDataNotInRegionNoCommunityCancel')
  const choice = await showChoices({
    title: t('ServiceCheckout.CheckDataNotInRegionNoCommunityTitle'),
    message: t('ServiceCheckout.CheckDataNotInRegionNoCommunityText'),
    buttons: [activate, t('ServiceCheckout.CheckDataNotInRegionNoCommunityConfirm')],
  })
  return choice === activate
}

export function useValidation(checkout: Checkout) {
  const { open } = usePageNavigation()

  /** Marks every faulty field, tells the user about the first and scrolls to it. Resolves to true if there is none. */
  async function checkConfirmDataValidate() {
    const faults = findFaults(checkout)
    checkout.warnings = Object.fromEntries(
      faults.map(({ field, reason, message }) => [field, reason === 'empty' ? t('General.DataValidEmpty') : message]),
    )
    const [first] = faults
    if (!first) return true
    if (first.reason !== 'outOfRegion') tipOverTitle(first.message)
    else if (await reportRegion()) open('barcode')
    const section = sectionOf(first.field)
    if (section) checkout.scrollToItem(section)
    return false
  }

  return { checkConfirmDataValidate }
}
