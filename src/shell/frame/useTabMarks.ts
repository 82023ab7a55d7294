import { computed } from 'vue'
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

/** Asks whether an order has a quotation that the member hasn't read yet. */
export async function checkOrderIsQuotedAndUnread() {
  const store = useAppStore()
  if (!store.loginStatus) return
  const answer = await accountCheckServiceAccountOrdersHasNotReadAndQuotedPrice().catch(() => null)
  if (answer?.data.Status === 1) store.setHasOrderIsQuotedAndUnread(Boolean(answer.data.Data))
}

/** Asks whether a prize still waits for the member's address. */
export async function checkHasNotFillGameGiftInfo() {
  const store = useAppStore()
  if (!store.loginStatus) return
  const answer = await gameGiftRecordUnfilledExists().catch(() => null)
  if (answer?.data.Status === 1) store.hasNotFillGameGiftInfo = Boolean(answer.data.Data?.AnyUnfilled)
}

/** The red dots and the warning of the tab bar. A check that fails leaves its mark as it was. */
export function useTabMarks() {
  const store = useAppStore()

  const isShowProfileWarning = computed(
    () =>
      store.comInfo?.length === 0 ||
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
