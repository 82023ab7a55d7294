import { shallowRef } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $sleep } from '@/base/data'
import type { RestorableHousehold } from '@/backend/records/households'
import type { MemberTokens } from '@/backend/session/membership'
import { completeSignIn, type SocialTraces } from '@/backend/session/signIn'
import { useAppStore } from '@/backend/store/appStore'
import { restorableHouseholds } from '@/community/households/restorable'
import { openBrowserByAuth } from '@/navigation/browser/memberAuth'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { loginScreenClose } from '@/shell/router/screens'
import { receiveHouseholdGift } from '@/community/households/householdGift'
import { t } from '../texts'

const timeToClose = 400

/** The steps between a successful sign-in and the return to the previous page. */
export function useAfterSignIn() {
  /** Households to offer for restoring; the dialog shows while there are any. */
  const restorable = shallowRef<RestorableHousehold[]>([])
  let showGift: (() => unknown) | undefined

  async function restoreFinish() {
    const isAnimated = !restorable.value.length
    restorable.value = []
    loginScreenClose(isAnimated)
    await $sleep(timeToClose)
    void openBrowserByAuth()
    void showGift?.()
  }

  /** Signs in and completes that. The follow-up runs after the spinner has gone. */
  async function arrive(
    signIn: () => Promise<MemberTokens>,
    method: 'Phone' | 'Google' | 'Facebook',
    traces?: SocialTraces,
  ) {
    const hasActivated = useAppStore().openTabletAndLogin
    await completeSignIn(await signIn(), { again: signIn, traces })
    void $firebaseLogEvent('log in', method)
    showGift = hasActivated ? receiveHouseholdGift() : undefined
    const households = await restorableHouseholds()
    if (!households) $showToast(t('MemberLogin.HouseholdsUnknown'))
    if (!households?.length) return restoreFinish
    return async () => {
      const wantsToChoose = await $confirm(t('Settings.RestoreTabletConfirmText'))
      if (wantsToChoose) restorable.value = households
      else if (wantsToChoose === false) await restoreFinish()
    }
  }

  return { restorable, arrive, restoreFinish }
}
