/*
 * Sends the sandbox one fault setting for all hosts together.
 */
import type { Page } from '@playwright/test'

export const failHosts = (page: Page, fault?: string) =>
  page.request.post('/sandbox/faults', { data: { host: '*', fault } })
