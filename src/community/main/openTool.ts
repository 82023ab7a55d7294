/*
 * Opens a tapped community tool according to its service type. Built-in tools lead to pages inside
 * the app, partner tools to a web page or another app, and advertisements hand their address to
 * the link reactions. Analytics events are sent without being awaited, so a slow log doesn't hold
 * up the opening.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { openStorePageOf } from '@/device/openAddress'
import { launchApp } from '@/device/otherApps/otherApps'
import { openIntercom } from '@/navigation/flows/intercom'
import { askToSignInForTool } from '@/navigation/flows/toolSignIn'
import { toggleReaction } from '@/navigation/links/reactions'
import { $confirm } from '@/shell/dialogs/dialogs'
import { openPageByText } from '@/shell/router/views'
import { openWebPage } from '@/shell/webPages'
import { CommunityMainServiceType } from '../frame/toolCatalogue'
import type { Tool } from './communityServices'
import { t } from './texts'

async function openBuiltInTool({ rawEnName, routerName, isLoginRequired }: Tool) {
  const store = useAppStore()
  const comId = store.selectedCommunity?.id
  // Both ways of opening need the community's id, so without one, or without a route name, the tap
  // does nothing.
  if (!comId || !routerName) return
  if (isLoginRequired && !store.loginStatus) return askToSignInForTool()
  await (rawEnName === 'intercom' ? openIntercom(comId) : openPageByText(routerName, { comId }))
}

const partnerIntercom = 'com.company.voip'

async function openPartnerTool({ rawEnName, Name }: Tool) {
  if (rawEnName === 'corvaneWeatherStation') {
    await openWebPage(`${EnvConfig.DovrinCoreAPI}v3.41/App/RedirectPage?id=2`, { title: Name, backButton: false })
  } else if (rawEnName === 'corvaneIntercom') {
    const { outcome } = await launchApp({ package: partnerIntercom })
    // The question comes up only if the launch had another outcome than 'launched', and the store
    // page opens only after a yes.
    if (outcome !== 'launched' && (await $confirm(t('General.DownloadApp')))) openStorePageOf(partnerIntercom)
  }
}

export async function openTool(tool: Tool) {
  if (tool.firebaseLogName) void $firebaseLogEvent('community_tool', tool.firebaseLogName)
  switch (tool.CommunityMainServiceType) {
    case CommunityMainServiceType.GENERAL:
      return openBuiltInTool(tool)
    case CommunityMainServiceType.SPECIAL:
      return openPartnerTool(tool)
    case CommunityMainServiceType.AD:
      void $firebaseLogEvent('community_STool', tool.Name)
      toggleReaction({ Path: tool.AdUrl }, { trusted: true })
  }
}
