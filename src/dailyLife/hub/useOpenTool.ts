/*
 * Opens a tool from the hub according to its link type: a web page, a page of the app, or a
 * payment site whose address is requested first. `openItem` checks the connection and logs the tap
 * before it chooses, so a tap while offline isn't logged.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import type { Resource } from '@/backend/endpoints/dailyLife'
import { payLogin } from '@/backend/endpoints/signIn'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { openPageByText } from '@/shell/router/views'
import { openWebPage } from '@/shell/webPages'
import { t } from './texts'

const linkTypes = { webPage: 0, appPage: 1, paymentSite: 2 }

export function useOpenTool() {
  const store = useAppStore()
  const page = usePageNavigation()

  const { run: openPaymentSite } = useAction(
    async (location: string) => {
      const address = encodeURI(dataOf(await payLogin({ location })))
      return () => page.whenSettled(() => openExternalLink(address))
    },
    { spinner: true, errors: { default: () => $showToast(t('ZoduzavoList.KGIAuthError')) } },
  )

  /** `group` is the index of the promotion group, for a promoted tile. */
  return function openItem({ name, title, link_type, bd_id, ...tool }: Resource, group?: number) {
    const link = tool.link ?? ''
    if (!store.onLineType) return $disconnectionShowToast()
    // Compared with undefined because the first group is 0, which is logged as `cardpromote1`.
    void $firebaseLogEvent('zoduzavo', `${group === undefined ? name : `cardpromote${group + 1}`}_${title}`)
    if (link_type === linkTypes.webPage) void openWebPage(link, { title, trusted: true })
    if (link_type === linkTypes.paymentSite) void openPaymentSite(link)
    // Other link types end here, so an unknown one is logged but opens nothing.
    if (link_type !== linkTypes.appPage) return
    // An ad id wins over the link. Otherwise the part after the last slash names the page:
    // "a/b/memberCards" gives "memberCards".
    if (bd_id) page.open('adDetail', { BdId: bd_id })
    else page.whenSettled(() => openPageByText(link.split('/').at(-1) ?? ''))
  }
}
