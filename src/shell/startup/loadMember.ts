/*
 * Makes the start-up calls that need a signed-in member. The two mark checks and the guest check
 * run unawaited, while the personal info and then the upgrade check are awaited in turn.
 */
import { accountPersonalInfo } from '@/backend/endpoints/account'
import { checkIsGuestMemberByPhone } from '@/backend/session/guestMember'
import { useAppStore } from '@/backend/store/appStore'
import { checkMemberUpgraded } from '../memberUpgrade/memberUpgrade'
import { checkHasNotFillGameGiftInfo, checkOrderIsQuotedAndUnread } from '../frame/useTabMarks'

/** Loads the member's data at start-up. */
export async function loadMember() {
  const store = useAppStore()
  if (!store.loginStatus) return
  void checkOrderIsQuotedAndUnread()
  void checkHasNotFillGameGiftInfo()
  await accountPersonalInfo()
  // Reads the personal info, hence its place after the awaited call.
  if (store.loginType === 3) void checkIsGuestMemberByPhone(store.personalInfo?.PhoneAccount)
  await checkMemberUpgraded()
}
