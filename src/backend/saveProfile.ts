import { accountPersonalInfo, loadPersonalInfo } from './endpoints/account'
import {
  serviceAccountSetUpdateServiceAccountTransferEndByAccountData,
  type AboutMember,
} from './endpoints/memberAccounts'

/**
 * Saves what has changed in the member's profile. The host only takes a whole one, so the rest is read from the account
 * first: what this phone has stored would undo a change by another one.
 */
export async function saveProfile(changes: Partial<AboutMember>) {
  const { Name, Birthday, Gender } = await loadPersonalInfo()
  const now = { userName: Name ?? '', birthday: Birthday?.slice(0, 10) ?? '', gender: String(Gender || '') }
  await serviceAccountSetUpdateServiceAccountTransferEndByAccountData({ ...now, ...changes })
  await accountPersonalInfo().catch(() => undefined) // the profile is saved either way
}
