import { setTimeout as wait } from 'node:timers/promises'
import { goBack, openPage, signIn } from './pages.mjs'

/** Adds `window.listLeftovers()`: what started each running timer, and each listener outside the pages. */
function watchLeftovers() {
  const startTimer = window.setTimeout.bind(window)
  const origin = () => new Error().stack?.split('\n')[4]?.trim() ?? ''
  /**
   * Has `note` called after each call of a function, with its inputs and result.
   * @param {object} owner
   * @param {string} name
   * @param {(inputs: unknown[], result: unknown, self: unknown) => void} note
   */
  function follow(owner, name, note) {
    /** @type {(...inputs: unknown[]) => unknown} */
    const original = Reflect.get(owner, name)
    /** @this {unknown} @param {unknown[]} inputs */
    function followed(...inputs) {
      const result = Reflect.apply(original, this, inputs)
      note(inputs, result, this)
      return result
    }
    Reflect.set(owner, name, followed)
  }

  /** @type {Map<unknown, string>} */
  const timers = new Map()
  follow(window, 'setInterval', (_, id) => timers.set(id, origin()))
  follow(window, 'setTimeout', ([, delay], id) => {
    timers.set(id, origin())
    startTimer(() => timers.delete(id), Number(delay ?? 0))
  })
  follow(window, 'clearInterval', ([id]) => timers.delete(id))
  follow(window, 'clearTimeout', ([id]) => timers.delete(id))

  /** @type {Map<unknown, Map<string, string>>} */
  const listeners = new Map()
  const isPartOfPage = (/** @type {unknown} */ target) =>
    target instanceof Element && target !== document.documentElement && target !== document.body
  /** @param {unknown[]} inputs */
  const keyOf = ([type, , options]) =>
    `${String(type)} ${options === true || Reflect.get(Object(options), 'capture') === true}`
  follow(EventTarget.prototype, 'addEventListener', (inputs, _, target) => {
    const options = Object(inputs[2])
    if (isPartOfPage(target) || !inputs[1] || Reflect.get(options, 'once') || Reflect.get(options, 'signal')) return
    const own = listeners.get(inputs[1]) ?? new Map()
    listeners.set(inputs[1], own.set(keyOf(inputs), origin()))
  })
  follow(EventTarget.prototype, 'removeEventListener', (inputs) => {
    const own = listeners.get(inputs[1])
    own?.delete(keyOf(inputs))
    if (!own?.size) listeners.delete(inputs[1]) // a kept listener would keep its page in memory
  })

  Reflect.set(window, 'listLeftovers', () => {
    /** @type {Record<string, unknown[]>} */
    const ofFramework7 = Reflect.get(document.querySelector('.framework7-root') ?? {}, 'f7').eventsListeners
    return [
      ...timers.values(),
      ...[...listeners.values()].flatMap((own) => [...own.values()]),
      ...Object.entries(ofFramework7).flatMap(([name, handlers]) => handlers.map(() => `framework7 event ${name}`)),
    ]
  })
}

/**
 * Thirty pages of different routes from all areas: sample addresses that need no preparation.
 * @param {import('@playwright/test').Page} page
 * @param {string} address
 */
async function choosePages(page, address) {
  /** @type {{ samples: import('../../sandbox/area.ts').Sample[] }[]} */
  const areas = await (await page.request.get(`${address}sandbox/areas`)).json()
  /** @type {Map<string, string>} */
  const byRoute = new Map()
  for (const { address, as, view, prepare, showsErrors, leavesPage } of areas.flatMap(({ samples }) => samples)) {
    const route = address.split(/[/?]/, 3).join('/')
    if (as === 'yijun' && route !== '/' && !view && !prepare && !showsErrors && !leavesPage && !byRoute.has(route))
      byRoute.set(route, address)
  }
  const addresses = [...byRoute.values()]
  return Array.from({ length: 30 }, (_, index) => addresses[Math.floor((index * addresses.length) / 30)] ?? '')
}

/**
 * Opens thirty pages from the home page and leaves them again. Gives the bytes in use after the first five and after
 * all, and what the pages left behind: timers, listeners and requests.
 * @param {import('@playwright/test').BrowserContext} context
 * @param {string} address
 */
export async function measureMemory(context, address) {
  await context.addInitScript(watchLeftovers)
  const page = await signIn(context, address, 'yijun')
  const pages = await choosePages(page, address)
  const devTools = await context.newCDPSession(page)
  /** @type {Set<import('@playwright/test').Request>} */
  const requests = new Set()
  page.on('request', (request) => requests.add(request))
  page.on('requestfinished', (request) => requests.delete(request))
  page.on('requestfailed', (request) => requests.delete(request))

  /** @param {string} href */
  async function visit(href) {
    await openPage(page, href)
    await wait(600) // lets the page load
    await goBack(page)
  }
  async function measureHeap() {
    await devTools.send('HeapProfiler.collectGarbage')
    return (await devTools.send('Runtime.getHeapUsage')).usedSize
  }
  async function listLeftovers() {
    await wait(3000) // the file cache saves its index after two
    /** @type {string[]} */
    const origins = await page.evaluate('listLeftovers()')
    return [...origins, ...[...requests].map((request) => request.url())]
  }

  await page.goto(address)
  await page.locator('.home-section').nth(4).waitFor()
  await visit('/chat/chatDetail/vendor-403-yijun/EcConsultation') // its connection stays open until the member signs out
  const before = await listLeftovers()
  let early = 0
  for (const [index, href] of pages.entries()) {
    await visit(href)
    if (index === 4) early = await measureHeap()
  }
  const left = await listLeftovers()
  for (const origin of before) if (left.includes(origin)) left.splice(left.indexOf(origin), 1)
  return { early, late: await measureHeap(), left }
}
