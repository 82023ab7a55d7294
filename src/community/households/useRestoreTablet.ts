/*
 * Brings the chosen households to this device, reloads the community list, and then reports the
 * result. A failed restore request ends the run before any report, whereas a failed reload
 * doesn't.
 */
import { loadAddedCommunities } from '@/backend/community/communityList'
import { validApiLoginTabletReturn } from '@/backend/endpoints/households'
import type { RestorableHousehold } from '@/backend/records/households'
import { useAppStore } from '@/backend/store/appStore'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { householdIds, useHouseholdChoice } from './householdChoice'
import { showRestoreResult } from './restoreResult'

interface Options {
  rows: RestorableHousehold[]
  /** Suppresses dialogs, because another screen follows immediately. */
  isQuiet: boolean
  onRestored: () => void
}

export function useRestoreTablet({ rows, isQuiet, onRestored }: Options) {
  const { communities, chosen, selection } = useHouseholdChoice(rows)

  async function bringOver() {
    await validApiLoginTabletReturn({ val: selection.value.map(householdIds) })
    await loadAddedCommunities().catch(() => undefined) // it is read again by itself
  }

  async function restore() {
    await whileWaiting(bringOver())
    // Comes after the reload because the dialog depends on the number of communities. It isn't
    // awaited, so `onRestored` runs without waiting for the user's answer.
    if (!isQuiet && !useAppStore().guestPurchase.isCheckoutPageLogin) void showRestoreResult()
    onRestored()
  }

  return { communities, chosen, submit: useAction(restore).run }
}
