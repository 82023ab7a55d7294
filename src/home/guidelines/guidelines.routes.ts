import type { Router } from 'framework7/types'
import { lazyPage } from '@/shell/router/views'

export const guidelineRoutes: Router.RouteParameters[] = [
  { path: '/guideline/Button', name: 'Button', ...lazyPage(() => import('./ButtonGuideline.vue')) },
  { path: '/guideline/input', name: 'input', ...lazyPage(() => import('./InputGuideline.vue')) },
  { path: '/guideline/List', name: 'List', ...lazyPage(() => import('./ListGuideline.vue')) },
  { path: '/guideline/Signs', name: 'Signs', ...lazyPage(() => import('./SignsGuideline.vue')) },
]
