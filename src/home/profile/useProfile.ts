/*
 * Supplies the profile page with the member's details and counters. Both are requested when the
 * page appears, while reloads and changes of login status call `loadPersonalInfo` here. Details
 * arrive through the app store, not as a return value, and are hidden while nobody is signed in.
 */
import { computed, watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { profileGetProfileInfo } from '@/backend/community/communityList'
import { accountGetServiceAccountInfoCount, accountPersonalInfo } from '@/backend/endpoints/account'
import { dataOf } from '@/backend/http'
import { checkIsGuestMemberByPhone } from '@/backend/session/guestMember'
import { useAppStore } from '@/backend/store/appStore'
import { reportIfBug } from '@/shell/page/reportIfBug'
import { onReloadPages, useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'

/** The member's details and counters, reloaded whenever the page appears. A failed load keeps what is shown. */
export function useProfile() {
  const store = useAppStore()
  // Gives null when signed out, even if the store still holds details.
  const personalInfo = computed(() => (store.loginStatus ? store.personalInfo : null))

  const { data: count, load: loadCount } = useLoad(
    async () => (store.loginStatus ? dataOf(await accountGetServiceAccountInfoCount()) : null),
    null,
    { immediate: false, key: () => store.loginStatus },
  )

  async function loadPersonalInfo() {
    if (!store.loginStatus) return
    try {
      await profileGetProfileInfo()
      // The guest check needs the phone account from this answer, so the requests run in sequence.
      // If one fails, the later ones are skipped and the error goes to `reportIfBug`.
      const { PhoneAccount } = await accountPersonalInfo()
      await checkIsGuestMemberByPhone(PhoneAccount)
    } catch (error) {
      reportIfBug(error)
    }
  }

  function load() {
    // The two loads run side by side, so slow or failing details don't hold up the counters.
    void loadPersonalInfo()
    void loadCount()
  }

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('個人頁面')
      load()
    },
  })
  onReloadPages(loadPersonalInfo)
  watch(() => store.loginStatus, loadPersonalInfo)

  return { personalInfo, count }
}
