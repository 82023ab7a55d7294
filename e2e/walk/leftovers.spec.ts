import { expect, type Page } from '@playwright/test'
import type { Sample } from '../../sandbox/area.ts'
import { riversideHousehold } from '../../sandbox/areas/payments/bills.ts'
import { areas } from '../../sandbox/loadAreas.ts'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { act, button, endSession, inApp, setFault, startAs } from '../app.ts'
import { test } from '../test.ts'

// Whatever the hosts tell a member is marked, and must not show to the next person who uses the phone.

const samples = areas.flatMap(({ samples = [] }) => samples).filter(({ address }) => !address.startsWith('/guideline'))

/** One address per route, whose data the member leaves on the phone. */
const membersPages = [
  ...new Map(
    samples
      .filter(({ as, leavesPage, prepare }) => (as === 'yijun' && !leavesPage) || prepare === 'handOverBankFees')
      .map((sample) => [sample.address.split(/[/?]/).slice(0, 3).join('/'), sample]),
  ).values(),
]

interface Tracer {
  /** Appended to each Chinese text that a host answers to a signed-in phone. */
  mark: string
  pendingRequests: number
  address: string
  found: Set<string>
  observer?: MutationObserver
}
declare const tracer: Tracer

function installTracer() {
  if (window !== top) return
  const tracer: Tracer = { mark: '', pendingRequests: 0, address: '', found: new Set() }
  Object.assign(window, { tracer })

  // Advertisements, partner stores and what a community offers are the same for everybody. Households can stay on the
  // phone.
  const isShared =
    /hosts\/(ads|construction)\/|Brellan|GetActionByCom|CheckTheme|Community\/Services|GetUserCommunityList|GetCommunityInfo|GetProfileInfo|Voting\/Detail/
  const send = window.fetch.bind(window)
  window.fetch = async (address, options) => {
    const { mark } = tracer
    const headers = new Headers(options?.headers)
    tracer.pendingRequests++
    const response = await send(address, options).finally(() => tracer.pendingRequests--)
    if (response.url.endsWith('/apiLoginRemoveBind')) tracer.mark = '' // the hosts no longer take the phone for the member's
    const isPersonal = headers.has('HarvoAuth') || headers.has('Authorization') || /[?&]code=/.test(response.url)
    if (!mark || !isPersonal || isShared.test(response.url)) return response
    const text = (await response.text()).replace(/(?<="BonusCount":)\d+/g, '7531')
    const chineseValue = /"((?:[^"\\]|\\.)*[\u4e00-\u9fff](?:[^"\\]|\\.)*)"(?!\s*:)/g
    const marked = text.replace(chineseValue, `"$1${mark}"`)
    // Of shortcuts and saved routes, the app keeps only ids.
    const hasIdsOnly = /GetResourceKeep|GetPersonalFrequentlyUsed/.test(response.url)
    const id = /"(id|DepartureStation|ArrivalStation)":"?(\d+)"?/g
    return new Response(hasIdsOnly ? marked.replace(id, `"$1":"$2${mark}"`) : marked, response)
  }
}

/** Notes each trace of the member that comes on the screen from now on, however briefly. */
const watchScreen = (page: Page) =>
  page.evaluate((traces) => {
    const trace = new RegExp(traces)
    const tracedWords = new RegExp(`[^<>"]*(?:${traces})`, 'g') // slow, so only for nodes that have a trace
    function check(node: Node) {
      const text = node instanceof Element ? node.outerHTML : (node.textContent ?? '')
      if (!trace.test(text)) return
      for (const words of text.match(tracedWords) ?? []) tracer.found.add(`${tracer.address}: ${words}`)
    }
    tracer.found.clear()
    check(document.body)
    tracer.observer?.disconnect()
    tracer.observer = new MutationObserver((records) =>
      records.forEach(({ type, target, addedNodes }) => (type === 'childList' ? addedNodes : [target]).forEach(check)),
    )
    tracer.observer.observe(document, { childList: true, subtree: true, characterData: true, attributes: true })
  }, traces)

const foundTraces = (page: Page) => page.evaluate(() => [...tracer.found])

/** The stored records that bear a trace of the member. */
const storedTraces = (page: Page) =>
  inApp(
    page,
    async (traces) => {
      const { $decrypt } = await import('@/base/storage')
      const { readStore } = await import('@/backend/cache/sqlite')
      const records = Object.entries(localStorage).map(([key, text]) => [key, $decrypt(text, key) || text])
      const cards = JSON.stringify(await readStore('*', 'memberCardList'))
      return [...records, ['cards', cards]].filter(([, text]) => text?.match(traces)).map(([name]) => name)
    },
    traces,
  )

/** What the app holds in memory of the member, as "field: text". Not every page shows all that was left behind. */
async function heldTraces(page: Page) {
  const devTools = await page.context().newCDPSession(page)
  const { result } = await devTools.send('Runtime.evaluate', { expression: 'Object.prototype' })
  const { objects } = await devTools.send('Runtime.queryObjects', { prototypeObjectId: result.objectId ?? '' })
  function findIn(this: object[], traces: string) {
    const pattern = new RegExp(traces)
    const found = new Set<string>()
    for (const object of this) {
      if (object instanceof Node) continue
      for (const [name, { value }] of Object.entries(Object.getOwnPropertyDescriptors(object)))
        if (typeof value === 'string' && pattern.test(value)) found.add(`${name}: ${value}`)
    }
    return [...found]
  }
  const found = await devTools.send('Runtime.callFunctionOn', {
    objectId: objects.objectId,
    functionDeclaration: String(findIn),
    arguments: [{ value: traces }],
    returnByValue: true,
  })
  await devTools.detach()
  return found.result.value as string[]
}

/** Opens pages one after another, each for as long as its requests take, but no longer than `patience` (in ms). */
const visitAll = (page: Page, samples: Sample[], patience: number) =>
  inApp(
    page,
    async ({ samples, patience }) => {
      const { prepareSample, openSample } = await import('@/sampleAddresses')
      const { closeScreens } = await import('@/shell/router/screens')
      const { routerOf } = await import('@/shell/router/views')
      for (const { address, view, prepare } of samples) {
        const start = performance.now()
        tracer.address = address
        const props = await prepareSample(prepare).catch(() => undefined)
        await openSample(address, view, props)
        do await new Promise((resolve) => setTimeout(resolve, 16))
        while ((tracer.pendingRequests || !routerOf('main').allowPageChange) && performance.now() - start < patience)
        await closeScreens()
      }
    },
    { samples, patience },
  )

const mark = '\uE0A1'
const traces = `${mark}|YJ5178D|yijun\\.lin|7,531`

async function expectNoTraces(page: Page) {
  await expect.poll(() => storedTraces(page)).toEqual([])
  await visitAll(page, samples, 60)
  expect(await foundTraces(page)).toEqual([])
}

const signIn = (page: Page, phone: string) =>
  inApp(
    page,
    async ({ phone, password }) => {
      const { signInByPhone } = await import('@/member/signIn/signInByPhone')
      const { completeSignIn } = await import('@/backend/session/signIn')
      await completeSignIn(await signInByPhone(phone, password))
    },
    { phone, password: welcome.password },
  )

async function openMembersPages(page: Page) {
  await page.evaluate((mark) => (tracer.mark = mark), mark)
  await visitAll(page, membersPages, 600)
}

test('no page shows the next person anything of a member whose session has ended, or who signed out', async ({
  page,
}) => {
  test.setTimeout(300_000)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.addInitScript(installTracer)
  await startAs(page, 'yijun')
  await page.locator('#service-screen').waitFor({ state: 'attached' })
  await act(page, 'activateHousehold', { household: String(riversideHousehold) }) // it has bank fees
  await inApp(page, async () => {
    const { resourceCUResourceKeep } = await import('@/backend/endpoints/dailyLife')
    await resourceCUResourceKeep({ idList: ['11', '12'] })
  })
  await openMembersPages(page)

  // The member's own traces are found, so those that stay behind would be too.
  await watchScreen(page)
  await visitAll(page, membersPages.slice(0, 5), 600)
  expect(await foundTraces(page)).not.toEqual([])
  expect(await storedTraces(page)).toEqual(expect.arrayContaining(['Membership', 'cards']))
  const lists = [`0: 11${mark}`, `DepartureStation: 1020${mark}`, `name: 車位清潔費${mark}`]
  expect(await heldTraces(page)).toEqual(expect.arrayContaining(lists))

  await endSession(page)
  await button(page, '確定').click()
  await watchScreen(page)
  await button(page, '略過').click()
  await expect(page.locator('#memberlogin-screen')).toBeHidden()
  // Now the pages can only show what the phone still has.
  await setFault(page, '*', 'error')
  await expectNoTraces(page)

  await setFault(page, '*')
  await signIn(page, '0912345678')
  await openMembersPages(page)
  expect(await storedTraces(page)).toContain('Membership')
  await inApp(page, async () => (await import('@/shell/logout')).logout())
  await watchScreen(page)
  await signIn(page, '0933667788')
  await setFault(page, '*', 'error')
  await expectNoTraces(page)
  expect(await heldTraces(page)).toEqual([])
})
