import { expect, type Page } from '@playwright/test'

/** Signs a sample person in on the sandbox and hands the app their records, as an earlier start would have left them. */
export async function startAs(page: Page, person: string, address = '/') {
  await page.goto('/sandbox/')
  const answer = await page.request.post('/sandbox/session', { data: { person } })
  const { localStorage: records } = (await answer.json()) as { localStorage: Record<string, string> }
  await page.evaluate(
    (entries) => entries.forEach(([key, text]) => localStorage.setItem(key, text)),
    Object.entries(records),
  )
  await page.goto(address)
}

export const tab = (page: Page, name: string) => page.getByRole('navigation').getByRole('button', { name })

/** Calls that the sandbox has seen since it was last asked to forget them. */
export async function calls(page: Page, path: string) {
  const answer = await page.request.get('/sandbox/requests')
  const seen = (await answer.json()) as { path: string; scheme: string; status: number }[]
  return seen.filter((call) => call.path === path)
}

export const forgetCalls = (page: Page) => page.request.delete('/sandbox/requests')

/** Fails a journey that leaves an error behind. */
export function watchErrors(page: Page) {
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(error.message))
  return () => expect(errors).toEqual([])
}
