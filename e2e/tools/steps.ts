import type { Page } from '@playwright/test'

export const front = (page: Page) => page.locator('.view-main > .page-current')

export const failHosts = (page: Page, fault?: string) =>
  page.request.post('/sandbox/faults', { data: { host: '*', fault } })

/** Makes an endpoint refuse with HTTP 200. */
export const refuse = (page: Page, path: string) =>
  page.route(`**${path}*`, (route) => route.fulfill({ json: { Status: 0, Data: null, ErrorMessage: null } }))
