import { computed, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { playHaptic } from '@/device/haptics'
import { pickFromList } from '@/device/dialogs/pickers'
import { t } from '@/i18n/messages'
import { $showToast } from '@/shell/dialogs/dialogs'
import { checkGuidePage } from '@/shell/onboarding/guides'
import { activePage } from '@/shell/router/views'

export function useHome() {
  const store = useAppStore()
  const community = computed(() => store.selectedCommunity?.community)
  const canSwitch = computed(() => store.communitySelectorList.length > 1)

  // Shows the page's guide once nothing covers the page.
  watch(
    () => store.termsAgreementVisible || store.loginPageOpen,
    (isCovered) => {
      if (!isCovered && activePage() === 'index') checkGuidePage()
    },
  )

  async function switchCommunity() {
    playHaptic('light')
    const id = await pickFromList({
      title: t('CommunitySelector.SwitchCommunity'),
      items: store.communitySelectorList.map((entry) => ({ value: entry.id, text: entry.community })),
      selected: store.selectedCommunity?.id,
      done: t('General.Ok'),
      cancel: t('General.Cancel'),
    })
    if (!id || id === store.selectedCommunity?.id) return
    store.setSelectedCommunity(id)
    $showToast(t('CommunitySelector.SuccessfullySwitched', { communityName: community.value ?? '' }))
  }

  return { community, canSwitch, switchCommunity }
}
