import { computed } from 'vue'
import { communityStatus } from '@/backend/community/communityList'
import { accountCheckServiceAccountOrdersHasNotReadAndQuotedPrice } from '@/backend/endpoints/account'
import { gameGiftRecordUnfilledExists } from '@/backend/endpoints/games'
import type { PersonalInfo } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'

const neverBorn = '0001-01-01 00:00:00'

const isIncomplete = (info: PersonalInfo) =>
  !info.Name ||
  !info.Birthday ||
  info.Birthday === neverBorn ||
  !info.Gender ||
  !info.Email ||
  info.MailNotify == null ||
  info.HasValidationPhone === false ||
  info.IsServiceAccountTransferEnd === false ||
  info.IsReceivedGift === false

/** Checks whether an order has an unread quotation. */
export async function checkOrderIsQuotedAndUnread() {
  const store = useAppStore()
  if (!store.loginStatus) return
  const answer = await accountCheckServiceAccountOrdersHasNotReadAndQuotedPrice().catch(() => null)
  if (answer) store.hasOrderIsQuotedAndUnread = Boolean(answer.Data)
}

/** Checks whether the member still has to enter a shipping address for a prize. */
export async function checkHasNotFillGameGiftInfo() {
  const store = useAppStore()
  if (!store.loginStatus) return
  const answer = await gameGiftRecordUnfilledExists().catch(() => null)
  if (answer) store.hasNotFillGameGiftInfo = Boolean(answer.Data?.AnyUnfilled)
}

/** The tab bar's red dots and warning icon. A failed check leaves its mark unchanged. */
export function useTabMarks() {
  const store = useAppStore()

  const isShowProfileWarning = computed(
    () =>
      communityStatus.value === 'none' ||
      !store.PushNotificationOpen ||
      !store.loginStatus ||
      (store.personalInfo !== null && isIncomplete(store.personalInfo)) ||
      store.isGuestMember,
  )
  const profileDot = computed(
    () => !isShowProfileWarning.value && (store.hasOrderIsQuotedAndUnread || store.hasNotFillGameGiftInfo),
  )

  return { isShowProfileWarning, profileDot }
}
