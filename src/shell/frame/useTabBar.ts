import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import type { PageName } from '@/base/pagePaths'
import { tList } from '@/i18n/messages'
import { activePage, goHome, isStillWanted, openPage, routerOf } from '../router/views'
import { restoreOnce } from '../startup/restore'
import { openWebPage, type Entry } from '../webPages'

export type TabKey = 'index' | 'serviceHome' | 'communityMain' | 'walletIndex' | 'profile'

/** Opens the storefront web site, which is told where its visitors come from. */
export const goServiceHome = (entry: Entry = { entryPoint: 'service_tab' }) =>
  openWebPage(`${EnvConfig.ECommerceWebURI}home/`, entry)

/** Whether `page` belongs to this tab. */
export const isShown = (key: TabKey, page: PageName | '') =>
  page === key || (key === 'communityMain' && page === 'communityEmpty')

function scrollToTop() {
  const page = routerOf('main').view.el.querySelector('.page-current .page-content')
  page?.scrollTo({ top: 0, behavior: 'smooth' })
}

/** While a page slides, the last tab that is tapped opens after it. */
export async function footerClick(key: TabKey) {
  const isWanted = isStillWanted('main')
  if (key === 'serviceHome') {
    void $firebaseLogEvent('footer', tList('General.NavOptions')[1])
    return goServiceHome()
  }
  if (!(await isWanted)) return
  if (isShown(key, activePage())) {
    if (key !== 'communityMain') scrollToTop()
    return
  }
  restoreOnce() // for a tap right after the first paint: the page's guard reads the communities
  const labels = { index: 'home', communityMain: '社區', walletIndex: '錢包', profile: '個人' }
  void $firebaseLogEvent('footer', labels[key])
  if (key === 'index') goHome()
  else void openPage(key, {}, { animate: key === 'communityMain' })
}
