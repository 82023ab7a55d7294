import type { Router } from 'framework7/types'
import { guidelineRoutes } from './home/guidelines/guidelines.routes'
import HomePage from './home/HomePage.vue'
import { memberRoutes } from './member/member.routes'
import { memberUpgradeRoutes } from './member/upgrade/memberUpgrade.routes'
import { settingsRoutes } from './settings/settings.routes'
import EmptyPage from './shell/frame/EmptyPage.vue'
import { indexGuard } from './shell/router/guards'

/** Every page of the app by its path and name. The first path that matches wins. */
export const appRoutes: Router.RouteParameters[] = [
  { path: '/emptypage/', name: 'emptyPage', component: EmptyPage },
  { path: '/', name: 'index', component: HomePage, keepAlive: true, beforeEnter: indexGuard },
  ...guidelineRoutes,
  ...memberRoutes,
  ...settingsRoutes,
  ...memberUpgradeRoutes,
]
