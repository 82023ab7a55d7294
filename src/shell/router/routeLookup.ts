import type { Router } from 'framework7/types'

interface Matcher {
  routes: Router.RouteParameters[]
  findMatchingRoute: (url: string | undefined) => Router.Route | undefined
}

const firstWord = (path = '') => /^\/([^/?#]*)/.exec(path)?.[1]?.toLowerCase() ?? ''

/**
 * Whenever a page opens, framework7 builds a regular expression for each of the app's routes until one matches. This
 * lets all routers try only the routes that start with the same word.
 */
export function speedUpRouteLookup(router: object) {
  const matcher = Object.getPrototypeOf(router) as Matcher
  const { findMatchingRoute } = matcher
  matcher.findMatchingRoute = function (url) {
    const routes = this.routes.filter(({ path }) => firstWord(path) === firstWord(url))
    return findMatchingRoute.call(Object.create(this, { routes: { value: routes } }) as Matcher, url)
  }
}
