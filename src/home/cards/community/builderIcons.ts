import type { BuilderIcon } from '@/backend/endpoints/communities'
import { useAppStore } from '@/backend/store/appStore'
import { builderLinkTarget, requestBuilderService } from '@/community/notices/builder/builderService'
import { $appUpdateConfirm } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import type { FollowUp } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'

function featureSwitch(pageCode: string, actionId: number): FollowUp | Promise<FollowUp> {
  const { loginStatus, communityId, constructionMainId } = useAppStore()
  switch (pageCode) {
    case 'ConstructionAnn':
      return () => openPage('constructionAnnouncementList', { com_id: communityId })
    case 'ConstructionMember':
      return loginStatus ? requestBuilderService(constructionMainId, actionId) : membershipConfirm
    case 'ConstructionCheckIn':
      return loginStatus ? () => openPage('constructionCheckIn') : membershipConfirm
    case 'Msg':
      return () => openPage('myMsg')
    default:
      return $appUpdateConfirm
  }
}

/** For `useAction`: resolves to the function that opens the icon's target. */
export async function openBuilderIcon({ IconUrlLink, ActionId }: BuilderIcon): Promise<FollowUp> {
  return builderLinkTarget(IconUrlLink, (pageCode) => featureSwitch(pageCode, ActionId))
}
