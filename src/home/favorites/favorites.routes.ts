/*
 * Registers the favourites page, whose code is loaded on demand.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const favoriteRoutes = defineRoutes({
  favorites: () => import('./FavoritesPage.vue'),
})
