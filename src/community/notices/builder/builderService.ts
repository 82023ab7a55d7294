/*
 * Opens the services and links of a builder. `requestBuilderService` asks the host for a redirect,
 * stores it, and resolves to a function that opens either the consent page or the redirect itself,
 * for which `openBuilderRedirect` goes by `OpenMode`. `builderLinkTarget` makes a similar choice
 * for plain links by their scheme.
 */
import { addQuery } from '@/base/queryParameters'
import { constructionActionRedirect, type BuilderRedirect } from '@/backend/endpoints/construction'
import { dataOf, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { openInSystem, parseAddress } from '@/device/openAddress'
import { launchApp } from '@/device/otherApps/otherApps'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { $appUpdateConfirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import type { FollowUp } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'
import { openWebPage } from '@/shell/webPages'
import { useNoticeStore } from '../noticeStore'

export async function openBuilderRedirect(redirect: BuilderRedirect) {
  const { OpenMode, RedirectUri } = redirect
  // Modes 1 and 4 leave through an external link, 2 starts another app and 3 opens a web page with
  // the builder's title. Any other mode does nothing.
  if (OpenMode === 1 || OpenMode === 4) {
    await openExternalLink(RedirectUri)
  } else if (OpenMode === 2) {
    const { outcome } = await launchApp({ package: redirect.PackageName, address: redirect.UrlScheme })
    // Whatever kept the app from starting, the download address opens instead.
    if (outcome !== 'launched') openInSystem(redirect.DownloadPath)
  } else if (OpenMode === 3) {
    if (!parseAddress(RedirectUri)) return $errorAlert()
    const ComId = useAppStore().selectedCommunity?.id
    // Without a selected community the address stays as it is, rather than carrying an empty
    // `ComId`.
    const address = ComId ? addQuery(RedirectUri, { ComId }) : RedirectUri
    await openWebPage(address, { title: redirect.ActionTitle, trusted: true })
  }
}

/**
 * For `useAction`: asks where a builder's member service is, and resolves to the function that opens it. The spinner
 * keeps the user from switching community or tab meanwhile.
 */
export async function requestBuilderService(ConstructionMainId: Id, ConstructionActionModelId: Id) {
  const answer = await whileWaiting(constructionActionRedirect({ ConstructionMainId, ConstructionActionModelId }))
  const redirect = dataOf(answer)
  // Has to be stored before the returned function runs, so that it is in place when
  // `constructionMemberAuth` opens.
  useNoticeStore().constructionMemberAuthData = redirect
  return () => (redirect.ShowAuthorizationPage ? openPage('constructionMemberAuth') : openBuilderRedirect(redirect))
}

/** For `useAction`: the function that opens a builder's link. `featureSwitch` gets the page code of an "app://" link. */
export function builderLinkTarget(link: string, featureSwitch: (pageCode: string) => FollowUp | Promise<FollowUp>) {
  const [, scheme, rest = ''] = /^(\w+):\/\/(.*)/.exec(link) ?? []
  if (scheme === 'app') return featureSwitch(rest.replace(/\?.*/, ''))
  if (scheme === 'inner') return () => openWebPage(`https://${rest}`, { trusted: true })
  // The scheme "external" is replaced by https. Plain http is not listed, so it ends at the update
  // dialog.
  if (scheme === 'external' || scheme === 'https') return () => openExternalLink(`https://${rest}`)
  return $appUpdateConfirm
}
