/*
 * Registers the message box page, whose component is imported only on demand.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const messageBoxRoutes = defineRoutes({
  messageBox: () => import('./MessageBoxPage.vue'),
})
