/*
 * Decides what a tap on the tab bar does: the storefront opens in the in-app browser, the tab
 * already in front scrolls up, and another tab is logged and opened. The storefront is handled
 * before the page checks, since it is a web site and not a page of a view.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import { openInAppBrowser } from '@/device/inAppBrowser'
import { tList } from '@/i18n/messages'
import { $disconnectionShowToast } from './dialogs'
import { activePage, openPage, routerOf } from './views'

export type TabKey = 'index' | 'serviceHome' | 'communityMain' | 'walletIndex' | 'profile'

/**
 * True from the tap until the browser reports `loadstart` or `exit`, so that a second tap in
 * between doesn't open another window.
 */
let isStorefrontOnItsWay = false

/** The storefront of home services, which is a web site. */
function goServiceHome() {
  if (isStorefrontOnItsWay) return
  if (!useAppStore().onLineType) {
    $disconnectionShowToast()
    return
  }
  isStorefrontOnItsWay = true
  const arrived = () => (isStorefrontOnItsWay = false)
  const title = tList('General.NavOptions')[1] ?? ''
  void $firebaseLogEvent('footer', title)
  openInAppBrowser(`${EnvConfig.ECommerceWebURI}home/`, {
    title: { staticText: title },
    browserProgress: { showProgress: false },
  })
    .addEventListener('loadstart', arrived)
    .addEventListener('exit', arrived)
}

/** Whether a page is the tab's own. */
export const isShown = (key: TabKey, page: string) =>
  page === key || (key === 'communityMain' && page === 'communityEmpty')

function scrollToTop() {
  const page = routerOf('main').view.el.querySelector('.page-current .page-content')
  page?.scrollTo({ top: 0, behavior: 'smooth' })
}

export function footerClick(key: TabKey) {
  if (key === 'serviceHome') return goServiceHome()
  // On `communityEmpty` the community tab counts as shown too, so a tap on it there does nothing.
  if (isShown(key, activePage())) {
    if (key !== 'communityMain') scrollToTop()
    return
  }
  const labels = { index: 'home', communityMain: '社區', walletIndex: '錢包', profile: '個人' }
  void $firebaseLogEvent('footer', labels[key])
  if (key === 'index') routerOf('main').back('/', { force: true, animate: false })
  else void openPage(key, {}, { animate: key === 'communityMain' })
}
