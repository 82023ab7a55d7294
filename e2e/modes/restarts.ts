import type { BrowserContext, Page, TestInfo } from '@playwright/test'
import { addRecord, claim, endpointOf, folderOf, isRefusal } from './records.ts'
import { interruptRequests } from './requests.ts'

type Journey = (fixtures: { page?: Page }, info: TestInfo) => Promise<void>

/** A journey may be waiting for something when its page closes, and nobody hears that it waits in vain. */
function ignoreVainWaits(source: Page | BrowserContext) {
  const wait = source.waitForEvent.bind(source) as (...values: unknown[]) => Promise<unknown>
  const waitQuietly = (...values: unknown[]) => {
    const event = wait(...values)
    event.catch(() => {})
    return event
  }
  Object.assign(source, { waitForEvent: waitQuietly })
}

/** The titles of the questions before something is paid or sent again. */
const question = /已經付過款|上一次可能已經成功/

/** The app says by itself what it was doing when it ended. */
async function closeFirstNotice(page: Page) {
  const notice = page.getByRole('dialog').filter({ hasText: 'App 結束時' })
  await page.addLocatorHandler(notice, () => notice.getByRole('button').first().click(), { times: 1 })
}

/**
 * Ends the app when the host has carried out a write that no other journey has had, and before its answer arrives. Then
 * starts the app again with what it has stored, and takes the same steps. Records if the write goes out again, or if
 * neither that nor a question was reached.
 */
async function runWithRestart(run: Journey, fixtures: { page?: Page }, info: TestInfo) {
  const { page } = fixtures
  if (!page) return run(fixtures, info)
  const context: BrowserContext = page.context()
  /** The write after which the app ends, and the same again. */
  const ended: string[] = []
  await interruptRequests(context, 'answered', (source, { method, url, body, isTouched }) => {
    const endpoint = endpointOf(method, url)
    if (!isTouched || !endpoint || isRefusal(body)) return undefined
    if (ended.length ? endpoint !== ended[0] : !claim(endpoint)) return undefined
    ended.push(endpoint)
    setTimeout(() => void source.close().catch(() => {})) // the journey may have ended
    return 'never answered'
  })
  ignoreVainWaits(context)
  ignoreVainWaits(page)

  await run(fixtures, info).catch((error: unknown) => {
    if (!ended.length) throw error
  })
  const [endpoint] = ended
  if (!endpoint) return
  const restarted = await context.newPage()
  restarted.setDefaultTimeout(5000)
  await closeFirstNotice(restarted)
  await run({ ...fixtures, page: restarted }, info).catch(() => {})
  if (ended.length > 1) return addRecord(info, endpoint, ['sent twice'])
  const isAsked = await restarted.locator('dialog[open]', { hasText: question }).isVisible()
  if (!isAsked) await restarted.screenshot({ path: `${folderOf(endpoint)}/after-restart.png` })
  addRecord(info, endpoint, isAsked ? null : ['not reached again'])
}

/** Replaces the journeys of `test` by ones that are interrupted. */
export const journeysWithRestart = <Test extends (...values: never[]) => unknown>(test: Test): Test =>
  new Proxy(test, {
    apply(target, self, values: unknown[]) {
      const run = values.at(-1) as Journey
      const interrupted: Journey = (fixtures, info) => runWithRestart(run, fixtures, info)
      interrupted.toString = () => run.toString() // it names the fixtures that the journey needs
      return Reflect.apply(target, self, [...values.slice(0, -1), interrupted] as never[])
    },
    get(target, name) {
      const value: unknown = Reflect.get(target, name)
      if (name !== 'extend' || typeof value !== 'function') return value
      return (...fixtures: unknown[]) => journeysWithRestart(Reflect.apply(value, target, fixtures) as Test)
    },
  })
