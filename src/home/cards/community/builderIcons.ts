import type { BuilderIcon } from '@/backend/endpoints/communities'
import { useAppStore } from '@/backend/store/appStore'
import { requestBuilderService } from '@/community/notices/builderService'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { $appUpdateConfirm } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import type { FollowUp } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'
import { openWebPage } from '@/shell/webPages'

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
  const [, scheme, rest = ''] = /^(\w+):\/\/(.*)/.exec(IconUrlLink) ?? []
  if (scheme === 'app') return featureSwitch(rest.replace(/\?.*/, ''), ActionId)
  if (scheme === 'inner') return () => openWebPage(`https://${rest}`, { trusted: true })
  if (scheme === 'external' || scheme === 'https') return () => openExternalLink(`https://${rest}`)
  return $appUpdateConfirm
}
