import { computed } from 'vue'
import { onSignOut, shared, state } from './state'

/** State of the sheets of the account upgrade. */
export const useMemberUpgradeStore = shared(() => {
  const [isMemberUpgradeProgress, setIsMemberUpgradeProgress] = state(false)
  const [isMemberUpgradeFirstWelcomeModalOpen, setFirstWelcome] = state(false)
  const [isMemberUpgradeNeedFinishMemberUpgradePopupOpen, setNeedFinish] = state(false)
  const [isMemberUpgradeNeedLogoutPopupOpen, setNeedLogout] = state(false)

  /** The invitation covers pages, but doesn't keep others from opening below it. */
  const isUpgrading = computed(() => isMemberUpgradeProgress.value && !isMemberUpgradeFirstWelcomeModalOpen.value)

  /** The upgrade is in progress for as long as one of its sheets is open. */
  const withProgress = (set: (open: boolean) => void) => (open: boolean) => {
    set(open)
    setIsMemberUpgradeProgress(open)
  }

  /** Resets the progress flag only if a sheet is open, because the upgrade itself signs the old account out. */
  function closeSheets() {
    if (isMemberUpgradeFirstWelcomeModalOpen.value) withProgress(setFirstWelcome)(false)
    if (isMemberUpgradeNeedFinishMemberUpgradePopupOpen.value) withProgress(setNeedFinish)(false)
    if (isMemberUpgradeNeedLogoutPopupOpen.value) withProgress(setNeedLogout)(false)
  }
  onSignOut(closeSheets)

  return {
    closeSheets,
    isUpgrading,
    isMemberUpgradeProgress,
    setIsMemberUpgradeProgress,
    isMemberUpgradeFirstWelcomeModalOpen,
    setIsMemberUpgradeFirstWelcomeModalOpen: withProgress(setFirstWelcome),
    isMemberUpgradeNeedFinishMemberUpgradePopupOpen,
    setIsMemberUpgradeNeedFinishMemberUpgradePopupOpen: withProgress(setNeedFinish),
    isMemberUpgradeNeedLogoutPopupOpen,
    setIsMemberUpgradeNeedLogoutPopupOpen: withProgress(setNeedLogout),
  }
})
