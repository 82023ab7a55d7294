import { $firebaseLogEvent } from '@/base/analytics'
import { recordsOf } from '@/base/data'
import { dataOf } from '@/backend/http'
import {
  appUserData,
  callServerDrivenApi,
  personContext,
  type Reaction,
  type ServerDrivenRequest,
} from '@/backend/serverDriven'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import type { Trust } from '@/shell/webPages'
import { getEntryPointFromReaction } from '../browser/storefrontReports'

/** The server writes methods in any letter case. Async, so that a malformed request rejects instead of throwing. */
const send = async <T>({ HttpMethod, ...request }: ServerDrivenRequest, data: object) =>
  callServerDrivenApi<T>({ ...request, HttpMethod: HttpMethod.toUpperCase() as typeof HttpMethod, data })

export function logReaction({ GoogleAnalytics }: Reaction) {
  if (GoogleAnalytics?.Event) void $firebaseLogEvent(GoogleAnalytics.Event, GoogleAnalytics.Value ?? '')
}

/**
 * Carries out a tap on server content: analytics event, webhooks (not awaited) and navigation. A reaction that the
 * maker's server sent is trusted; one built from a link in an announcement or other user-written text is not.
 */
export function toggleReaction(reaction: Reaction, { trusted }: Required<Trust>) {
  const { Path, WebHooks } = reaction
  if (!Path) return
  logReaction(reaction)
  const data = personContext()
  for (const hook of recordsOf(WebHooks)) send(hook, data).catch(() => undefined)
  // Loaded on the first tap, to keep it out of the first script.
  import('./pageCodes').then(
    ({ openPath }) => void openPath(Path, { ...getEntryPointFromReaction(reaction), trusted }),
    () => $disconnectionShowToast(),
  )
}

/** A block of server content that loads its data lazily. */
interface Block<Style> extends Pick<ServerDrivenRequest, 'HttpMethod' | 'Path'> {
  Style: Style
}

/** Loads a block's data, keeping the block's own style. */
export async function lazyApiGetData<Data extends object, Style>({ HttpMethod, Path, Style }: Block<Style>) {
  return { ...dataOf(await send<Data>({ HttpMethod, Path }, personContext())), Style }
}

/** Loads the data of one part of a block. */
export async function patchApiGetData<Data>({ HttpMethod, Path }: ServerDrivenRequest, TargetComponent: object) {
  return dataOf(await send<Data>({ HttpMethod, Path }, { AppUserData: appUserData(), TargetComponent }))
}
