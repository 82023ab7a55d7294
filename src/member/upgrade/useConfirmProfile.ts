import { ref } from 'vue'
import { profileGetProfileInfo } from '@/backend/community/communityList'
import { accountPersonalInfo } from '@/backend/endpoints/account'
import { saveProfile } from '@/backend/saveProfile'
import { useAppStore } from '@/backend/store/appStore'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { succeeded } from '@/device/platform'
import { useBackKey } from '@/shell/router/backKey'
import { wantsToLeave } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { memberUpgradeReceiveGift } from '@/shell/memberUpgrade/receiveGift'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { goHome } from '@/shell/router/views'
import { formSubmit, useAction } from '@/shell/page/useAction'
import { useProfileForm } from '../profile/useProfileForm'
import { t } from './texts'

const ignore = () => undefined

/**
 * The last page of the upgrade: confirming the profile completes it and grants the gift. `wasPhoneMember`: the member
 * already had a phone account and sees only this page. `isMerged`: the social account's data is still being transferred
 * to an existing account.
 */
export function useConfirmProfile({ wasPhoneMember = false, isMerged = false }) {
  const store = useAppStore()
  const form = useProfileForm()
  const sheet = ref<'moving' | 'done' | null>(null)
  const hasGift = ref(false)
  let isFinished = false

  /** Requests the gift, unless an account that was merged has had it before. */
  async function receiveGift() {
    const hadGift = store.personalInfo?.IsReceivedGift === true
    const isReceived = !(isMerged && hadGift) && (await succeeded(memberUpgradeReceiveGift()))
    await Promise.all([profileGetProfileInfo().catch(ignore), accountPersonalInfo().catch(ignore)])
    // If only the response was lost, the account shows the gift as received.
    if (!isReceived && !hadGift && !store.personalInfo?.IsReceivedGift) throw new Error('There is no gift')
    hasGift.value = isReceived || !hadGift
  }

  async function finishUpgrade() {
    const profile = await form.changedProfile()
    await whileWaiting(saveProfile(profile).then(receiveGift))
    isFinished = true
    return () => (sheet.value = isMerged ? 'moving' : 'done')
  }

  const upgrade = useAction(finishUpgrade, { ...formSubmit, spinner: false })
  const confirmUpgrade = () => form.isComplete() && upgrade.run()

  /** The phone account already works; the upgrade can be finished later. */
  async function goBackIndexPage() {
    const question = {
      title: t('MemberUpgrade.Profile.LeaveTitle'),
      text: t('MemberUpgrade.Profile.LeaveText'),
      leave: t('MemberUpgrade.Profile.Leave'),
      stay: t('MemberUpgrade.NeedFinish.Continue'),
    }
    if (await wantsToLeave(question)) goHome()
  }

  if (wasPhoneMember)
    usePageEvents({
      pageBeforeOut() {
        if (!isFinished && store.loginType === 3) useMemberUpgradeStore().setIsMemberUpgradeFirstWelcomeModalOpen(true)
      },
    })
  else useBackKey(ignore)

  return { form, sheet, hasGift, confirmUpgrade, goBackIndexPage }
}
