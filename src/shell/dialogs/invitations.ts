import { communityStatus, loadCommunityList } from '@/backend/community/communityList'
import { askHost } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $confirm, $disconnectionShowToast, $errorAlert } from './dialogs'
import { whileWaiting } from './whileWaiting'
import { isAlarmOpen } from '../router/frontView'
import { loginScreenOpen } from '../router/screens'
import { backPage, openPage } from '../router/views'

/**
 * Whether this phone has a community. If it doesn't know, the host is asked. If that fails too, the user is told so, and
 * it resolves to undefined; `retry` runs if the user wants to try again.
 */
export async function findCommunity(retry: () => unknown) {
  const store = useAppStore()
  if (['some', 'none'].includes(communityStatus.value)) return communityStatus.value === 'some'
  return askHost(whileWaiting(loadCommunityList(), !isAlarmOpen.value), {
    yes: () => Boolean(store.comInfo?.length),
    no: () => false,
    unknown: () => void (store.onLineType ? $errorAlert(retry) : $disconnectionShowToast()),
  })
}

/** For features that need a community when the phone lists none: offers to activate one, or runs `goOn` if there is one. */
export async function $noCommunityConfirm(goOn?: () => unknown): Promise<unknown> {
  const hasCommunity = await findCommunity(() => $noCommunityConfirm(goOn))
  if (hasCommunity === undefined) return
  if (hasCommunity) return goOn?.()
  const question = {
    confirmTitle: t('General.CommunityOnlyTitle'),
    confirmText: t('General.CommunityOnlyBody'),
    confirmButton: t('General.CommunityOnlyButton'),
  }
  if (await $confirm(question)) await openPage('barcode')
}

/** For members-only features: offers to sign in. With `goBack`, declining leaves the page. */
export async function membershipConfirm(goBack = false) {
  const wantsToSignIn = await $confirm({
    confirmTitle: t('General.SignUpLogInAccount'),
    confirmText: t('General.MemberOnlyJoinNow'),
    confirmButton: t('General.SignUpLogIn'),
    cancelButton: t('General.NotNow'),
  })
  if (wantsToSignIn) await loginScreenOpen()
  else if (wantsToSignIn === false && goBack) backPage()
}
