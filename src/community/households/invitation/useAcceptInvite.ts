/*
 * Carries an invited user from accepting or rejecting a household to the result and the next page.
 * Accepting activates the serial, replaces the invited names with those from the answer, and
 * exchanges the gift if the user is signed in. The result can lead on to the coupons, to inviting
 * family or to signing in, and closing it leads home.
 */
import { ref, shallowRef, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { loginScreenOpen } from '@/shell/router/screens'
import { goHome } from '@/shell/router/views'
import { exchangeHouseholdGift } from '../householdGift'
import { activateBySerial, activationErrors } from '../serialActivation'
import { t } from './texts'

const log = (label: string) => void $firebaseLogEvent('戶別序號邀請', label)

export function useAcceptInvite(serial: string, invited: { community: string; tablet: string }) {
  const store = useAppStore()
  const page = usePageNavigation()
  const household = shallowRef(invited)
  const isActivated = ref(false)
  const isResultOpen = ref(false)
  /** The coupons of the first-activation gift; 0 without the gift. */
  const ticketNum = ref(0)

  async function activate() {
    // The press is logged once the attempt ends, whether it succeeded or failed.
    const { Community, TabletNote } = await activateBySerial(serial).finally(() =>
      log('戶別開通邀請頁_button_確認邀請'),
    )
    // Set before the gift is exchanged, so that accept won't send an activated serial again even
    // if the exchange fails.
    isActivated.value = true
    household.value = { community: Community, tablet: TabletNote }
    if (store.loginStatus) ticketNum.value = await exchangeHouseholdGift()
    return () => (isResultOpen.value = true)
  }
  const activation = useAction(activate, { spinner: true, errors: activationErrors })
  const accept = () => isActivated.value || activation.run()

  async function reject() {
    log('戶別開通邀請頁_button_拒絕邀請')
    const isRejected = await $confirm({
      confirmTitle: t('RejectInviteAlert.Title'),
      confirmText: t('RejectInviteAlert.Content'),
      confirmButton: t('RejectInviteAlert.RejectButton'),
      cancelButton: t('RejectInviteAlert.Cancel'),
    })
    // Undefined is neither button: nothing is logged and the page stays. False logs a cancellation
    // and stays too.
    if (isRejected === undefined) return
    log(`拒絕開通邀請_button_${isRejected ? '拒絕邀請' : '取消'}`)
    if (isRejected) goHome({ animate: true })
  }

  const logResult = (button: string) => log(`完成開通_${ticketNum.value ? '有獎勵' : '無獎勵'}_button_${button}`)

  // The watcher doesn't run at the start, so only a result that was open and is now closed leads
  // home.
  watch(isResultOpen, (isOpen) => {
    if (isOpen) return
    logResult('關閉')
    goHome()
  })

  // After a sign-in, its own dialog announces the gift, on the home page.
  watch(
    () => store.loginStatus,
    (isSignedIn) => isSignedIn && store.openTabletAndLogin && goHome(),
  )

  function goMyTicket() {
    logResult('立即使用獎勵')
    page.open('myTickets')
  }

  function goInviteFamily() {
    logResult('邀請家庭成員開通')
    page.open('inviteFamily')
  }

  function goRegisterLogin() {
    log('完成開通_尚未註冊登入_button_前往會員註冊登入')
    // Must be set before the sign-in, since the watcher of the login status goes home only with
    // this flag.
    store.openTabletAndLogin = true
    void loginScreenOpen()
  }

  return { household, accept, reject, isResultOpen, ticketNum, goMyTicket, goInviteFamily, goRegisterLogin }
}
