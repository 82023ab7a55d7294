import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { chromium } from '@playwright/test'
import { build, preview } from 'vite'
import { needChromium } from '../chromium.mjs'
import { measureChat } from './chat.mjs'
import { measureMemory } from './memory.mjs'
import { goBack, openPage, signIn } from './pages.mjs'

const rounds = Number(process.env.ROUNDS ?? 15)
const viewport = { width: 390, height: 844 }

/** The pages with the most to load and to draw. */
const heavyPages = [
  { name: 'community main page', href: '/communityMain' },
  { name: 'chat room', href: '/chat/chatDetail/vendor-403-yijun/EcConsultation' },
  { name: 'order detail', href: '/service/serviceOrderDetail/47002/' },
  { name: 'checkout', href: '/service/serviceCheckout/' },
]

/** @param {import('vite').InlineConfig} config */
async function serve(config) {
  await build(config)
  const server = await preview(config)
  return { server, address: server.resolvedUrls?.local[0] ?? '' }
}

/** Taps the first tab as soon as it stands in the page, and notes when the screen has been drawn after it. */
function tapTabBar() {
  new MutationObserver((_, observer) => {
    const tab = document.querySelector('.mainToolbar :is(a, button)')
    if (!(tab instanceof HTMLElement)) return
    observer.disconnect()
    setTimeout(() => {
      tab.click()
      requestAnimationFrame(() => setTimeout(() => performance.mark('answered')))
    })
  }).observe(document, { childList: true, subtree: true })
}

/** Notes when three sections of the home page have been drawn. */
function markSections() {
  new MutationObserver((_, observer) => {
    if (document.querySelectorAll('.home-section').length < 3) return
    observer.disconnect()
    const mark = () => performance.mark('sections')
    requestAnimationFrame(() => void scheduler.postTask(mark, { priority: 'user-blocking' }))
  }).observe(document, { childList: true, subtree: true })
}

/** The first screen's scripts are those requested before the tab bar answers or the sections have been drawn. */
const readTimes = () => {
  const [paint] = performance.getEntriesByName('first-contentful-paint')
  const [answer] = performance.getEntriesByName('answered')
  if (!paint || !answer) return undefined
  const [sections] = performance.getEntriesByName('sections') // none on the bare page
  const end = Math.max(answer.startTime, sections?.startTime ?? 0)
  const scripts = performance
    .getEntriesByType('resource')
    .filter(({ name, startTime }) => name.endsWith('.js') && startTime < end)
    .map(({ name }) => new URL(name).pathname)
  return { paint: paint.startTime, answer: answer.startTime, sections: sections?.startTime ?? NaN, scripts }
}

/** The sum of all layout shifts since the page was opened. */
const readLayoutShift = () => {
  const observer = new PerformanceObserver(() => undefined)
  observer.observe({ type: 'layout-shift', buffered: true })
  return observer.takeRecords().reduce((sum, shift) => sum + Number(Reflect.get(shift, 'value')), 0)
}

/** @param {string} person */
const pageOf = async (person) => signIn(await browser.newContext({ viewport }), app.address, person)

/**
 * Waits until the home page has loaded its layout and the content of its sections.
 * @param {import('@playwright/test').Page} page
 * @param {string} address
 */
async function openHome(page, address) {
  await Promise.all([page.waitForResponse(/GetCampaignBanners/), page.goto(address)])
  await page.waitForTimeout(1000)
  if ((await page.locator('.home-section').count()) < 5) throw new Error('The home page is incomplete')
}

/**
 * The storage of a signed-in member who has seen the whole home page.
 * @param {string} address
 */
async function storeHome(address) {
  const page = await pageOf('yijun')
  await openHome(page, address)
  const storageState = await page.context().storageState()
  await page.close()
  return storageState
}

/**
 * @param {string} address
 * @param {Awaited<ReturnType<typeof storeHome>>} [storageState] for the app; the bare page has none
 */
async function openOnce(address, storageState) {
  const context = await browser.newContext({ viewport, storageState })
  const page = await context.newPage()
  const devTools = await context.newCDPSession(page)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  page.on('pageerror', (error) => {
    throw error
  })
  await page.addInitScript(tapTabBar)
  await page.addInitScript(markSections)
  await (storageState ? openHome(page, address) : page.goto(address))
  const times = await (await page.waitForFunction(readTimes)).jsonValue()
  const shift = await page.evaluate(readLayoutShift)
  await context.close()
  if (!times) throw new Error(`${address} did not open`)
  return { ...times, shift }
}

/**
 * Opens pages from the first screen, each for the first time since the start. Gives the milliseconds from the tap to the
 * first frame, by address.
 * @param {string} address
 * @param {string[]} links
 * @param {Awaited<ReturnType<typeof storeHome>>} [storageState] for the app; the bare page has none
 */
async function timeFirstOpenings(address, links, storageState) {
  const context = await browser.newContext({ viewport, storageState })
  const page = await context.newPage()
  const devTools = await context.newCDPSession(page)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  await page.goto(address)
  if (storageState) await page.locator('.home-section').nth(4).waitFor()
  await page.waitForTimeout(storageState ? 4000 : 500) // people look at the home page before they leave it
  /** @type {Record<string, number>} */
  const times = {}
  for (const link of links) {
    times[link] = await openPage(page, link)
    await goBack(page)
    await page.waitForTimeout(500)
  }
  await context.close()
  return times
}

/**
 * Pages through the guideline's list of 1,000 rows. Gives the main thread's time for appending the last page, divided
 * by that for the second.
 * @param {string} address
 */
async function measurePaging(address) {
  const page = await pageOf('visitor')
  await page.goto(`${address}#/guideline/PagedList`)
  const scroller = page.locator('.page-current .page-content:has(.paged-list .list-row)')
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Performance.enable', { timeDomain: 'threadTicks' })

  const busyTime = async () => {
    await page.waitForTimeout(300) // lets the last frame be drawn
    const { metrics } = await devTools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN
  }
  const list = await scroller.elementHandle()
  /** @param {number} rest pixels left below the screen */
  const scrollDown = (rest) =>
    list.evaluate((list, rest) => list.scrollTo(0, list.scrollHeight - list.clientHeight - rest), rest)
  const append = () =>
    list.evaluate(
      (list) =>
        new Promise((resolve) => {
          const observer = new MutationObserver(() => {
            observer.disconnect()
            resolve(null)
          })
          observer.observe(list.querySelector('.rows') ?? list, { childList: true })
          list.scrollTo(0, list.scrollHeight)
        }),
    )
  const timeAppend = async () => {
    await scrollDown(600) // not yet near enough to load
    const start = await busyTime()
    await append()
    return (await busyTime()) - start
  }

  const second = await timeAppend()
  for (let number = 3; number < 50; number++) await append()
  const last = await timeAppend()
  const rows = await scroller.locator('.list-row').count()
  if (rows !== 1000) throw new Error(`The list ends at ${rows} rows`)
  await page.close()
  return last / second
}

/** @param {number[]} values */
const median = (values) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN

const executablePath = await needChromium()
const bare = await serve({ root: 'scripts/bench', logLevel: 'error' })
const app = await serve({ cacheDir: '.cache/bench', logLevel: 'error' })
const browser = await chromium.launch({ executablePath })

/** @type {Awaited<ReturnType<typeof openOnce>>[]} */
const bareTimes = []
/** @type {typeof bareTimes} */
const appTimes = []
const storedHome = await storeHome(app.address)
for (let round = 0; round < rounds; round++) {
  bareTimes.push(await openOnce(bare.address))
  appTimes.push(await openOnce(app.address, storedHome))
}
/** @type {Record<string, number>[]} */
const openings = []
for (let round = 0; round < rounds / 3; round++) {
  const links = heavyPages.map(({ href }) => href)
  const first = round % links.length // the first page after the start takes longest, so each has its turn
  const inTurn = [...links.slice(first), ...links.slice(0, first)]
  openings.push({
    ...(await timeFirstOpenings(bare.address, ['/second'])),
    ...(await timeFirstOpenings(`${app.address}?prepare=checkOutCleaning#/`, inTurn, storedHome)),
  })
}
const memory = await measureMemory(await browser.newContext({ viewport }), app.address)
/** @type {number[]} */
const pagingRatios = []
for (let round = 0; round < 3; round++) pagingRatios.push(await measurePaging(app.address))
const chatPage = await pageOf('yijun')
const chatRatio = await measureChat(chatPage, app.address)
await browser.close()
await Promise.all([bare.server.close(), app.server.close()])

/**
 * @param {typeof bareTimes} times
 * @param {'paint' | 'answer' | 'sections'} moment
 */
const timeOf = (times, moment) => median(times.map((time) => time[moment]))
/** @param {string} link */
const openingTime = (link) => median(openings.map((times) => times[link] ?? NaN))
/** @param {string[]} scripts */
const kilobytesOf = (scripts) =>
  scripts.reduce((sum, path) => sum + gzipSync(readFileSync(`dist${path}`)).length, 0) / 1024

const rows = [
  {
    measured: 'first paint, against a bare page',
    result: timeOf(appTimes, 'paint') / timeOf(bareTimes, 'paint'),
    aim: 1.2,
  },
  {
    measured: 'tab bar answers, against a bare page',
    result: timeOf(appTimes, 'answer') / timeOf(bareTimes, 'answer'),
    aim: 1.2,
  },
  {
    measured: 'three stored sections, against its paint',
    result: timeOf(appTimes, 'sections') / timeOf(bareTimes, 'paint'),
    aim: 1.6,
  },
  {
    measured: 'script for the first screen, KB',
    result: median(appTimes.map(({ scripts }) => kilobytesOf(scripts))),
    aim: 200,
  },
  { measured: 'layout shift of the home page', result: Math.max(...appTimes.map(({ shift }) => shift)), aim: 0.05 },
  ...heavyPages.map(({ name, href }) => ({
    measured: `first opening of the ${name}`,
    result: openingTime(href) / openingTime('/second'),
    aim: 1.3,
  })),
  { measured: 'memory after 30 pages, against 5', result: memory.late / memory.early, aim: 1.15 },
  { measured: 'timers, listeners, requests left', result: memory.left.length, aim: 0 },
  { measured: 'last page of 1,000 rows, against 2nd', result: median(pagingRatios), aim: 1.5 },
  { measured: 'message in a chat of 1,000, against 20', result: chatRatio, aim: 2 },
]
for (const { measured, result, aim } of rows)
  console.log(`${result <= aim ? '✓' : '✗'} ${measured.padEnd(40)}${result.toFixed(2).padStart(7)}   aim ${aim}`)
for (const origin of memory.left) console.log(`\nleft behind: ${origin}`)
if (process.argv.includes('--check') && rows.some(({ result, aim }) => !(result <= aim))) process.exitCode = 1
