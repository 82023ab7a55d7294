/*
 * Turns a tapped builder icon into the function that opens its target, leaving the reading of the
 * link to builderLinkTarget. That calls back with a page code when the link names a page of the
 * app.
 */
import type { BuilderIcon } from '@/backend/endpoints/communities'
import { useAppStore } from '@/backend/store/appStore'
import { featureSwitch } from '@/community/notices/builder/builderFeatures'
import { builderLinkTarget } from '@/community/notices/builder/builderService'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import type { FollowUp } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'

/** For `useAction`: resolves to the function that opens the icon's target. */
export async function openBuilderIcon({ IconUrlLink, ActionId }: BuilderIcon): Promise<FollowUp> {
  return builderLinkTarget(IconUrlLink, (pageCode) => {
    const { loginStatus, communityId: com_id, constructionMainId: construction_main_id } = useAppStore()
    // Check-in needs no more than a login, so it is settled here; other codes go on with the
    // icon's action and the ids of the community and its builder.
    if (pageCode !== 'ConstructionCheckIn') return featureSwitch(pageCode, ActionId, { com_id, construction_main_id })
    return loginStatus ? () => openPage('constructionCheckIn') : membershipConfirm
  })
}
