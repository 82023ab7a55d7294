import { $firebaseLogEvent } from '@/base/analytics'
import { dataOf } from '@/backend/http'
import {
  appUserData,
  callServerDrivenApi,
  personContext,
  type Reaction,
  type ServerDrivenRequest,
} from '@/backend/serverDriven'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { getEntryPointFromReaction } from '../browser/storefrontReports'

/** The server writes methods in any letter case. */
const send = <T>({ HttpMethod, ...request }: ServerDrivenRequest, data: object) =>
  callServerDrivenApi<T>({ ...request, HttpMethod: HttpMethod.toUpperCase() as typeof HttpMethod, data })

/** Does what server content says about a tap. It waits for no answer, and nobody waits for it. */
export function toggleReaction(reaction: Reaction) {
  const { Path, GoogleAnalytics, WebHooks } = reaction
  if (!Path) return
  if (GoogleAnalytics?.Event) void $firebaseLogEvent(GoogleAnalytics.Event, GoogleAnalytics.Value ?? '')
  const data = personContext()
  for (const hook of WebHooks ?? []) send(hook, data).catch(() => undefined)
  // Loaded by the first tap: the first screen needs none of it.
  import('./pageCodes').then(
    ({ openPath }) => void openPath(Path, getEntryPointFromReaction(reaction)),
    () => $disconnectionShowToast(),
  )
}

/** A block of server content that brings its data later. */
interface Block<Style> extends Pick<ServerDrivenRequest, 'HttpMethod' | 'Path'> {
  Style: Style
}

/** The data of a block, which keeps its own look. */
export async function lazyApiGetData<Data extends object, Style>({ HttpMethod, Path, Style }: Block<Style>) {
  return { ...dataOf(await send<Data>({ HttpMethod, Path }, personContext())), Style }
}

/** The data of one part of a block. */
export async function patchApiGetData<Data>({ HttpMethod, Path }: ServerDrivenRequest, TargetComponent: object) {
  return dataOf(await send<Data>({ HttpMethod, Path }, { AppUserData: appUserData(), TargetComponent }))
}
