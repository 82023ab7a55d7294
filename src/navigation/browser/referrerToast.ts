import { f7 } from 'framework7-vue'
import type { Router } from 'framework7/types'
import { watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { isWeb, parseAddress } from '@/device/openAddress'
import { showToptip } from '@/ui/topTip'
import { t } from '../texts'
import { Browser } from './browser'
import { $DomainUrlCheck, isOurs } from './sites'

/** A foreign page can't name itself: over the app, its title could pass for a message of ours. */
function labelOf({ href, hostname }: URL, title: string) {
  if (!isOurs(href)) return hostname
  if (title && title !== 'null') return title
  if ($DomainUrlCheck(href, 'informationStation')) return t('Browser.InformationStation')
  return t($DomainUrlCheck(href, 'marlo99') ? 'Browser.Market' : 'Browser.WayBack')
}

/**
 * After a web page has opened an app page, offers a link back to it until the user leaves that page or opens another
 * web page.
 */
export function showSaveLink(referrer: string, title = '') {
  const url = parseAddress(referrer)
  if (!url || !isWeb(url)) return
  const store = useAppStore()
  const end = () => store.resetInAppLinkRedirect()
  end()
  store.inAppLinkRedirect = { referrer, title }

  const tip = showToptip({
    text: labelOf(url, title),
    icon: 'icon-arrow-left-new',
    cssClass: 'inAppLinkToast',
    closeButton: true,
    closeTimeout: 0,
    onTap: () => void Browser(referrer),
    onDismiss: end,
  })
  const { classList } = document.documentElement
  classList.add('with-way-back')
  let pages = 0
  /** In any view: an order is filled in on a screen of its own. A screen that closes goes back to its blank page. */
  const countPage = ({ name }: Router.Route) => {
    if (name !== 'emptyPage' && ++pages > 1) end()
  }
  f7.on('routeChange', countPage)
  watch(
    () => store.inAppLinkRedirect,
    () => {
      f7.off('routeChange', countPage)
      classList.remove('with-way-back')
      tip.close()
    },
    { flush: 'sync', once: true },
  )
}
