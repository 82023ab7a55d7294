import { isCommunityListMissing, loadCommunityList } from '@/backend/community/communityList'
import { askHost, requireSuccess } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $confirm, $disconnectionShowToast, $errorAlert } from './dialogs'
import { whileWaiting } from './whileWaiting'
import { loginScreenOpen } from '../router/screens'
import { backPage, openPage } from '../router/views'

/**
 * For features that need a household when there is none: offers to activate one. If the phone's list hasn't come yet, it
 * asks the host, and `goOn` runs if there is a household after all.
 */
export async function $noCommunityConfirm(goOn?: () => unknown): Promise<unknown> {
  const store = useAppStore()
  if (isCommunityListMissing()) {
    const isKnown = await askHost(whileWaiting(loadCommunityList()).then(requireSuccess), {
      yes: () => true,
      no: () => true,
      unknown: () => false,
    })
    if (!isKnown) return store.onLineType ? $errorAlert(() => $noCommunityConfirm(goOn)) : $disconnectionShowToast()
    if (store.comInfo?.length) return goOn?.()
  }
  const question = {
    confirmTitle: t('General.CommunityOnlyTitle'),
    confirmText: t('General.CommunityOnlyBody'),
    confirmButton: t('General.CommunityOnlyButton'),
  }
  if (await $confirm(question)) await openPage('barcode')
}

/** For members-only features: offers to sign in. With `goBack`, declining leaves the page. */
export const membershipConfirm = (goBack = false) =>
  $confirm(
    {
      confirmTitle: t('General.SignUpLogInAccount'),
      confirmText: t('General.MemberOnlyJoinNow'),
      confirmButton: t('General.SignUpLogIn'),
      cancelButton: t('General.NotNow'),
    },
    () => loginScreenOpen(),
    () => goBack && backPage(),
  )
