/*
 * Maps the names of the train pages to functions that import them on demand.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const trainRoutes = defineRoutes({
  trainTime: () => import('./TrainSearchPage.vue'),
  trainTimeResult: () => import('./TrainResultPage.vue'),
})
