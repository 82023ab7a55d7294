import type { Router } from 'framework7/types'
import HomePage from './home/HomePage.vue'

export const appRoutes: Router.RouteParameters[] = [{ path: '/', name: 'index', component: HomePage }]
