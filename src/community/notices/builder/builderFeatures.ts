import type { BuilderArea } from '@/backend/endpoints/constructionArea'
import { useAppStore } from '@/backend/store/appStore'
import { $appUpdateConfirm } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import type { FollowUp } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'
import { openWebPage } from '@/shell/webPages'
import { builderLinkTarget, requestBuilderService } from './builderService'

type FeatureBlock = BuilderArea['action_list'][number]

/** Unlike the home page's icons, the builder area has no check-in. */
function featureSwitch(pageCode: string, feature: FeatureBlock, entry: BuilderArea): FollowUp | Promise<FollowUp> {
  switch (pageCode) {
    case 'ConstructionAnn':
      return () => openPage('constructionAnnouncementList', { com_id: entry.com_id })
    case 'ConstructionMember':
      if (!useAppStore().loginStatus) return membershipConfirm
      return requestBuilderService(entry.construction_main_id, feature.construction_action_id)
    case 'Msg':
      return () => openPage('myMsg')
    default:
      return $appUpdateConfirm
  }
}

/** For `useAction`: resolves to the function that opens the feature. */
export async function openFeature(feature: FeatureBlock, entry: BuilderArea): Promise<FollowUp> {
  if (!feature.app_view) return () => openWebPage(feature.action_link ?? '', { trusted: true })
  return builderLinkTarget(feature.app_view, (pageCode) => featureSwitch(pageCode, feature, entry))
}
