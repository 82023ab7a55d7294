/*
 * Checks that cards, pictures and a community's look, once stored by the app, outlive reloads and
 * failing hosts, and that tabs of one browser context share them. The helpers run the app's own
 * modules inside the page through `inApp`, so a test can tell the app's card loader (`loadCards`)
 * from a bare read of the local database (`readCards`). The tests fill the caches while the hosts
 * answer, then take something away, and look again.
 */
import { expect, type Page } from '@playwright/test'
import { inApp, setFault, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

const startApp = async (page: Page, person: string) => {
  await startAs(page, person)
  await expect(tab(page, '首頁')).toBeVisible()
}

const loadCards = (page: Page) =>
  inApp(page, async () => {
    // The path must stay a literal in single quotes: the build searches the test sources for this
    // form, and `window.appModule`, which `inApp` puts in place of the import, knows only the
    // paths found there.
    const { cardGetCardList } = await import('@/backend/cache/memberCards')
    return (await cardGetCardList())?.map(({ displayName }) => displayName)
  })

const readCards = (page: Page) =>
  inApp(page, async () => {
    const { readStore } = await import('@/backend/cache/sqlite')
    return (await readStore<{ card_name: string }>('card_name', 'memberCardList')).map(({ card_name }) => card_name)
  })

const nameCard = (page: Page, name: string) =>
  inApp(
    page,
    async (name) => {
      const { insertStore } = await import('@/backend/cache/sqlite')
      await insertStore('memberCardSetName', [999, 'A0012345', name])
    },
    name,
  )

/** The width of a picture that comes through the file cache; 0 when there is none. */
const showPicture = (page: Page) =>
  inApp(page, async () => {
    const { cacheFile } = await import('@/backend/cache/fileCache')
    const picture = new Image()
    picture.src = (await cacheFile('/hosts/files/QNP/familyCard/1.png', { subFolder: '/image/memberCard' })) ?? ''
    return picture.decode().then(
      () => picture.naturalWidth,
      () => 0,
    )
  })

const loadCommunities = (page: Page) =>
  inApp(page, async () => {
    const { loadCommunityList } = await import('@/backend/community/communityList')
    // Offline, this load may fail. The tests judge the colour that the page shows afterwards, not
    // the load.
    await loadCommunityList().catch(() => undefined)
  })

const expectColour = (page: Page, colour: string) => expect(page.locator('html')).toHaveCSS('--dv-primary', colour)

const breakHosts = async (page: Page, fault: string) => {
  // The fault lies with these two hosts and not with the browser's network, so the page itself can
  // still be reloaded.
  for (const host of ['core', 'files']) await setFault(page, host, fault)
}

test('cards and pictures are there after a reload without a network, and in a second tab', async ({
  page,
  context,
}) => {
  await startApp(page, 'yijun')
  expect(await loadCards(page)).toContain('林怡君的其他卡')
  expect(await showPicture(page)).toBe(166)

  await breakHosts(page, 'offline')
  await page.reload()
  // The reload has emptied the app's memory, so six names can only come from the database.
  expect(await readCards(page)).toHaveLength(6)
  expect(await showPicture(page)).toBe(166)

  const second = await context.newPage()
  await second.goto('/')
  expect(await readCards(second)).toHaveLength(6)
  expect(await showPicture(second)).toBe(166)
  // Named in the second tab, read in the first: both must work on the same store.
  await nameCard(second, '巷口文具')
  await breakHosts(page, '')
  expect(await loadCards(page)).toContain('巷口文具')
})

test('cards are kept as soon as the database engine can be loaded', async ({ page, context }) => {
  await startApp(page, 'yijun')
  await context.route('**/*.wasm', (engine) => engine.abort())
  expect(await loadCards(page)).toBeUndefined()
  // There is no reload before the next load, so the running app must try the engine again after
  // its failed attempt.
  await context.unroute('**/*.wasm')
  expect(await loadCards(page)).toHaveLength(6)
})

test("a builder's look stays through a reload without a network, and goes with the community", async ({ page }) => {
  await startApp(page, 'yating')
  await loadCommunities(page)
  await expectColour(page, '#8a4a26')

  await breakHosts(page, 'offline')
  await page.reload()
  await loadCommunities(page)
  await expectColour(page, '#8a4a26')

  await breakHosts(page, '')
  await startApp(page, 'jiahao')
  await loadCommunities(page)
  await expectColour(page, '#0a746b')
})
