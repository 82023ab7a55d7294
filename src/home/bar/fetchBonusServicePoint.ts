import { formatCountCapped } from '@/base/formats'
import { accountGetServiceAccountInfoCount } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { bonusPoint } from './homeBar'

/** Reloads the points in the home page's bar. After a failure the shown balance stays. */
export async function fetchBonusServicePoint() {
  if (!useAppStore().loginStatus) return
  const counts = (await accountGetServiceAccountInfoCount().catch(() => null))?.Data
  if (counts) bonusPoint.value = formatCountCapped(counts.BonusCount)
}
