import type { Router } from 'framework7/types'
import { keepScrollPlaces } from '@/ui/layout/scrollPlaces'

/** What framework7 doesn't document: how a router builds and removes the pages in its view. */
interface PageRouter {
  history: string[]
  pageComponentLoader: (request: PageRequest) => void
  removePage: (page: Element | ArrayLike<Element>) => void
  saveHistory: () => void
}

interface PageRequest {
  direction?: 'forward' | 'backward'
  options: Router.RouteOptions & { force?: boolean; route: Router.Route }
  resolve: (page: Element) => void
}

type PageElement = Element & { f7Page?: { route: Router.Route } | null }

interface KeptPage {
  router: PageRouter
  /** Its index in the history, and its entry there, which another page may have replaced since. */
  place: number
  address: string | undefined
  page: Element
  scrollBack: () => void
}

/**
 * framework7 removes a page that two others cover, and builds it anew on the way back. This lets all routers keep it, with
 * its tab, filters, rows and scroll position, for as long as its entry is in the history.
 */
export function keepCoveredPages(router: object) {
  const prototype = Object.getPrototypeOf(router) as PageRouter
  const { pageComponentLoader, removePage, saveHistory } = prototype
  const kept = new Set<KeptPage>()

  prototype.removePage = function (removed) {
    const page: PageElement | undefined = removed instanceof Element ? removed : removed[0]
    const isOpeningNext = page?.matches('.page-previous:has(~ .page-next)')
    if (!page || !isOpeningNext || page.f7Page?.route.route.keepAlive) {
      page?.classList.remove('page-previous') // or framework7 could find it again before Vue has removed it
      return removePage.call(this, removed)
    }
    const place = this.history.length - 2
    kept.add({ router: this, place, address: this.history[place], page, scrollBack: keepScrollPlaces(page) })
    page.remove()
  }

  prototype.pageComponentLoader = function (request) {
    const { direction, options, resolve } = request
    const place = options.force ? this.history.indexOf(options.route.url) : this.history.length - 2
    const isBelow = (entry: KeptPage) =>
      entry.router === this && entry.place === place && entry.address === this.history[place]
    const below = direction === 'backward' && [...kept].find(isBelow)
    if (!below) return pageComponentLoader.call(this, request)
    kept.delete(below)
    resolve(below.page)
    below.scrollBack()
  }

  // framework7 calls it whenever the history has changed.
  prototype.saveHistory = function () {
    saveHistory.call(this)
    for (const entry of kept) {
      if (entry.router !== this || entry.place < this.history.length - 1) continue
      kept.delete(entry)
      removePage.call(this, entry.page)
    }
  }
}
