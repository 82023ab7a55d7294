/*
 * Decides what a builder's feature opens. A feature without `app_view` opens its web link;
 * otherwise `builderLinkTarget` takes the link apart and calls back into `featureSwitch` for a
 * page code. The result is a function for `useAction` to run, and only the member service sends a
 * request before there is one.
 */
import type { BuilderArea } from '@/backend/endpoints/constructionArea'
import { useAppStore } from '@/backend/store/appStore'
import { $appUpdateConfirm } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import type { FollowUp } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'
import { openWebPage } from '@/shell/webPages'
import { builderLinkTarget, requestBuilderService } from './builderService'

type FeatureBlock = BuilderArea['action_list'][number]

/** What a page code of the builder opens. Its icons on the home page also know the check-in. */
export function featureSwitch(
  pageCode: string,
  actionId: number,
  { com_id, construction_main_id }: Pick<BuilderArea, 'com_id' | 'construction_main_id'>,
): FollowUp | Promise<FollowUp> {
  switch (pageCode) {
    case 'ConstructionAnn':
      return () => openPage('constructionAnnouncementList', { com_id })
    case 'ConstructionMember':
      // Without a login the dialog function itself is the answer and no request is sent.
      return useAppStore().loginStatus ? requestBuilderService(construction_main_id, actionId) : membershipConfirm
    case 'Msg':
      return () => openPage('myMsg')
    default:
      return $appUpdateConfirm
  }
}

/** For `useAction`: resolves to the function that opens the feature. */
export async function openBuilderFeature(feature: FeatureBlock, entry: BuilderArea): Promise<FollowUp> {
  if (!feature.app_view) return () => openWebPage(feature.action_link ?? '', { trusted: true })
  return builderLinkTarget(feature.app_view, (pageCode) =>
    featureSwitch(pageCode, feature.construction_action_id, entry),
  )
}
