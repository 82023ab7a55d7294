import type { Router } from 'framework7/types'
import { formatDate, startOfDay } from '@/base/dates'
import { $versionCompare } from '@/base/formats'
import { storeText } from '@/base/storage'
import type { LoginType } from '@/backend/session/membership'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { getDeviceInfo } from '@/device/deviceInfo'
import { platform } from '@/device/platform'
import { $confirm } from '../dialogs/dialogs'
import { mayInterrupt } from '../notices/interruptions'
import { loginScreenOpen, openInMainView } from '../router/screens'
import { logout } from '../logout'
import { activePage, openPage, transitionEnded } from '../router/views'
import { t } from './texts'

type Route = Pick<Router.Route, 'name' | 'path'>

const informationId = '23010901'
const information = `/adDetail/${informationId}`
const lastInvitation = 'memberUpgradeLatestAlertTime'

export const isSocial = (loginType: LoginType | null) => loginType === 1 || loginType === 2 || loginType === 4

export const openInformation = () => openInMainView(() => openPage('adDetail', { BdId: informationId }))

/** False until the host has told whether an alarm is open. */
export const mayInvite = () => useOpenAlarms().isKnown && mayInterrupt()

/** Shows the upgrade invitation and stores today's date. */
export function inviteToUpgrade() {
  storeText(lastInvitation, formatDate(Date.now(), 'YYYY/MM/DD'))
  useMemberUpgradeStore().setIsMemberUpgradeFirstWelcomeModalOpen(true)
}

/** Makes room for an alarm. The invitation is due again afterwards. */
export function putOffInvitation() {
  if (!isUpgradeSheetOpen() || activePage().startsWith('memberUpgrade')) return
  useMemberUpgradeStore().closeSheets()
  localStorage.removeItem(lastInvitation)
}

/** Phone members are reminded after seven days, social members on every page. */
function isInvitationDue(to?: Route, from?: Route) {
  const lastTime = localStorage.getItem(lastInvitation)
  if (!lastTime) return true
  if (useMemberUpgradeStore().isMemberUpgradeProgress) return false
  if (isSocial(useAppStore().loginType)) return true
  if (from?.path === information && to?.path !== '/setting/socialAccountLink') return true
  return !(Date.now() <= startOfDay(lastTime, 7)) // negated so that an unreadable date (NaN) counts as due
}

/** Android 12+ asks for the SIM permission first; that flow calls `checkMemberUpgraded` again afterwards. */
async function isPermissionAwaited() {
  if (platform !== 'android' || localStorage.getItem('requestSimReadPermission')) return false
  return $versionCompare((await getDeviceInfo()).osVersion, '12') >= 0
}

/** Runs on every navigation: invites the member to upgrade, or makes them sign out of an account that has ended. */
export async function checkMemberUpgraded(to?: Route, from?: Route) {
  const store = useAppStore()
  if (!store.loginType || activePage() === 'changePassword' || to?.path === information) return
  if (!mayInvite()) return // the app asks again once it may, and on the next page
  if (await isPermissionAwaited()) return
  store.setPersonalInfo()
  const hasEnded = store.personalInfo?.IsServiceAccountTransferEnd
  if (hasEnded && isSocial(store.loginType)) void memberUpgradeForceLogout()
  else if (hasEnded === false && isInvitationDue(to, from)) inviteToUpgrade()
}

async function memberUpgradeForceLogout() {
  useMemberUpgradeStore().closeSheets() // an invitation that the stored profile has led to would cover the question
  const signsInAgain = await $confirm({
    confirmTitle: t('MemberUpgrade.Ended.Title'),
    confirmText: t('MemberUpgrade.Ended.Text'),
    confirmButton: t('General.Confirm'),
    cancelButton: t('MemberUpgrade.Ended.More'),
  })
  if (signsInAgain !== undefined) await memberUpgradeConfirmLogout(signsInAgain ? 'login' : 'adDetail')
}

/** Signs out, then opens the login screen or the article about the upgrade. */
export async function memberUpgradeConfirmLogout(next: 'login' | 'adDetail') {
  if (!(await logout())) return
  await transitionEnded('main') // to the home page
  return next === 'adDetail' ? openInformation() : loginScreenOpen()
}

export function isUpgradeSheetOpen() {
  const upgrade = useMemberUpgradeStore()
  return (
    upgrade.isMemberUpgradeFirstWelcomeModalOpen ||
    upgrade.isMemberUpgradeNeedFinishMemberUpgradePopupOpen ||
    upgrade.isMemberUpgradeNeedLogoutPopupOpen
  )
}

/** Runs before a page is shown. While the upgrade is in progress, links and pushes don't navigate away. */
export function handleIsMemberUpgradeProgress({ name, path }: Route) {
  const isUpgradePage = name.startsWith('memberUpgrade') || path === information
  useMemberUpgradeStore().isMemberUpgradeProgress = isUpgradePage || isUpgradeSheetOpen()
}
