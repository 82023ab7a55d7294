import { defineStore } from 'pinia'
import { computed, ref, type Ref } from 'vue'
import { onSignOut } from './state'

/** State of the sheets of the account upgrade. */
export const useMemberUpgradeStore = defineStore('memberUpgrade', () => {
  const isMemberUpgradeProgress = ref(false)
  const isMemberUpgradeFirstWelcomeModalOpen = ref(false)
  const isMemberUpgradeNeedFinishMemberUpgradePopupOpen = ref(false)
  const isMemberUpgradeNeedLogoutPopupOpen = ref(false)

  /** The invitation covers pages, but doesn't keep others from opening below it. */
  const isUpgrading = computed(() => isMemberUpgradeProgress.value && !isMemberUpgradeFirstWelcomeModalOpen.value)

  /** The upgrade is in progress for as long as one of its sheets is open. */
  const withProgress = (sheet: Ref<boolean>) => (open: boolean) => {
    sheet.value = open
    isMemberUpgradeProgress.value = open
  }

  /** Resets the progress flag only if a sheet is open, because the upgrade itself signs the old account out. */
  function closeSheets() {
    const sheets = [
      isMemberUpgradeFirstWelcomeModalOpen,
      isMemberUpgradeNeedFinishMemberUpgradePopupOpen,
      isMemberUpgradeNeedLogoutPopupOpen,
    ]
    for (const sheet of sheets) if (sheet.value) withProgress(sheet)(false)
  }
  onSignOut(closeSheets)

  return {
    closeSheets,
    isUpgrading,
    isMemberUpgradeProgress,
    isMemberUpgradeFirstWelcomeModalOpen,
    setIsMemberUpgradeFirstWelcomeModalOpen: withProgress(isMemberUpgradeFirstWelcomeModalOpen),
    isMemberUpgradeNeedFinishMemberUpgradePopupOpen,
    setIsMemberUpgradeNeedFinishMemberUpgradePopupOpen: withProgress(isMemberUpgradeNeedFinishMemberUpgradePopupOpen),
    isMemberUpgradeNeedLogoutPopupOpen,
    setIsMemberUpgradeNeedLogoutPopupOpen: withProgress(isMemberUpgradeNeedLogoutPopupOpen),
  }
})
