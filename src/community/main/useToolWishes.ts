/*
 * Lets a user wish for a tool that the community doesn't have. Wishes are held as keys in a
 * reactive set, and the shown list is worked out from the loaded one and that set, so adding or
 * deleting a key is enough to show or undo a wish.
 */
import { computed, reactive, watch, type Ref } from 'vue'
import { communityMainServiceCommunityServiceHope } from '@/backend/endpoints/communities'
import { LostWrite } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, alertAndWait, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import type { UnimportedTool } from './communityServices'
import { t } from './texts'

/** Wishes for tools that the community lacks. A wish shows at once, and is undone if the request fails. */
export function useToolWishes(unimported: Readonly<Ref<UnimportedTool[]>>) {
  const store = useAppStore()
  const wished = reactive(new Set<string>())
  // The community is part of the key, so a wish in one community doesn't mark the same plugin type
  // in another.
  const keyOf = (tool: UnimportedTool) => `${store.selectedCommunity?.id}/${tool.CommunityMainPluginTypeId}`
  watch(
    () => store.loginStatus,
    () => wished.clear(),
  )

  // A tool already loaded as hoped for passes unchanged, otherwise the same wish would be counted
  // twice.
  const tools = computed(() =>
    unimported.value.map((tool) =>
      wished.has(keyOf(tool)) && !tool.IsHoped ? { ...tool, IsHoped: true, HopeCount: tool.HopeCount + 1 } : tool,
    ),
  )

  async function wish(tool: UnimportedTool) {
    const comId = store.selectedCommunity?.id
    const key = keyOf(tool)
    if (!comId || wished.has(key)) return
    if (!store.onLineType) return $disconnectionShowToast()
    if (!store.loginStatus) return membershipConfirm()
    // Added before the request goes out, so a second tap in the meantime stops at the check above.
    wished.add(key)
    const thanks = alertAndWait({
      alertTitle: t('CommunityMain.WishAlertTitle'),
      alertText: t('CommunityMain.WishAlertContent'),
    })
    // If the sign-in changes during the request, the set is cleared, delete returns false, and a
    // failure isn't reported.
    try {
      await communityMainServiceCommunityServiceHope(comId, tool.CommunityMainPluginTypeId)
    } catch (error) {
      // On top of the thanks, the failure would be read first and the thanks last.
      if (!wished.delete(key) || !(await thanks)) return
      if (error instanceof LostWrite) void reloadToCheck()
      else $alert({ alertTitle: t('CommunityMain.Alert'), alertText: t('CommunityMain.TryAgainLater') })
    }
  }

  return { tools, wish }
}
