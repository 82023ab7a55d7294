import { pagePaths } from './base/pagePaths'
import HomePage from './home/HomePage.vue'
import EmptyPage from './shell/frame/EmptyPage.vue'
import { defineRoutes, type AppRoute } from './shell/router/defineRoutes'
import { indexGuard } from './shell/router/guards'

const frameRoutes = defineRoutes({
  emptyPage: { component: EmptyPage },
  index: { component: HomePage, keepAlive: true, beforeEnter: indexGuard },
})

// These files and their static imports are part of the first script.
const routeFiles = import.meta.glob<Record<string, AppRoute[]>>('./**/*.routes.ts', { eager: true })
const featureRoutes = Object.values(routeFiles).flatMap((groups) => Object.values(groups).flat())

const order = Object.keys(pagePaths)

/** Every route of the app, in the order of `pagePaths`. The first path that matches wins. */
export const appRoutes = [...frameRoutes, ...featureRoutes].sort(
  (a, b) => order.indexOf(a.name) - order.indexOf(b.name),
)
