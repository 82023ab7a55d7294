/*
 * Checks the app's caches for cards, pictures and a community's look against modules that the page
 * imports by their source paths, so the server must serve the files under `/src`. Each helper
 * hands `modules` into the page, imports the one it needs, and calls it there. The tests fill the
 * caches, make the hosts fail, and then read again after a reload, from a second tab or as another
 * member.
 */
import { expect, test, type Page } from '@playwright/test'
import { startAs, tab } from './app.ts'

/**
 * Passed as an argument to each `page.evaluate`, because a function that runs in the page cannot
 * see the variables of the test.
 */
const modules = {
  cards: '/src/backend/cache/memberCards.ts',
  sqlite: '/src/backend/cache/sqlite.ts',
  files: '/src/backend/cache/fileCache.ts',
  communities: '/src/backend/community/communityList.ts',
}

const startApp = async (page: Page, person: string) => {
  await startAs(page, person)
  await expect(tab(page, '首頁')).toBeVisible()
}

const loadCards = (page: Page) =>
  page.evaluate(async ({ cards }) => {
    // The path is a value here, so the page resolves it when it runs, and TypeScript cannot know
    // the module. The assertion supplies the types and loads nothing.
    const { cardGetCardList } = (await import(cards)) as typeof import('../src/backend/cache/memberCards.ts')
    return (await cardGetCardList())?.map(({ displayName }) => displayName)
  }, modules)

const readCards = (page: Page) =>
  page.evaluate(async ({ sqlite }) => {
    const { readStore } = (await import(sqlite)) as typeof import('../src/backend/cache/sqlite.ts')
    // Reads the table directly, without the card loader, so the result shows what has really been
    // stored.
    return (await readStore<{ card_name: string }>('card_name', 'memberCardList')).map(({ card_name }) => card_name)
  }, modules)

const nameCard = (page: Page, name: string) =>
  page.evaluate(
    async ({ sqlite, name }) => {
      const { insertStore } = (await import(sqlite)) as typeof import('../src/backend/cache/sqlite.ts')
      await insertStore('memberCardSetName', [999, 'A0012345', name])
    },
    { ...modules, name },
  )

/** The width of a picture that comes through the file cache; 0 when there is none. */
const showPicture = (page: Page) =>
  page.evaluate(async ({ files }) => {
    const { cacheFile } = (await import(files)) as typeof import('../src/backend/cache/fileCache.ts')
    const picture = new Image()
    picture.src = (await cacheFile('/hosts/files/QNP/familyCard/1.png', { subFolder: '/image/memberCard' })) ?? ''
    return picture.decode().then(
      () => picture.naturalWidth,
      () => 0,
    )
  }, modules)

const loadCommunities = (page: Page) =>
  page.evaluate(async ({ communities }) => {
    const { loadCommunityList } = (await import(
      communities
    )) as typeof import('../src/backend/community/communityList.ts')
    // A load without a network may fail. What counts is the look that the page has afterwards.
    await loadCommunityList().catch(() => undefined)
  }, modules)

const expectColour = (page: Page, colour: string) => expect(page.locator('html')).toHaveCSS('--dv-primary', colour)

const breakHosts = async (page: Page, fault: string) => {
  for (const host of ['core', 'files']) await page.request.post('/sandbox/faults', { data: { host, fault } })
}
// Runs after a failed test too, so hosts that were broken halfway are put right again.
test.afterEach(({ page }) => breakHosts(page, ''))

test('cards and pictures are there after a reload without a network, and in a second tab', async ({
  page,
  context,
}) => {
  await startApp(page, 'yijun')
  expect(await loadCards(page)).toContain('林怡君的其他卡')
  expect(await showPicture(page)).toBe(166)

  await breakHosts(page, 'offline')
  await page.reload()
  // Nothing is left in memory after the reload, and the hosts are offline: these five come from
  // the database.
  expect(await readCards(page)).toHaveLength(5)
  expect(await showPicture(page)).toBe(166)

  // A page of the same context shares its storage, so this tab finds the cards and the picture
  // without having loaded them from a host.
  const second = await context.newPage()
  await second.goto('/')
  expect(await readCards(second)).toHaveLength(5)
  expect(await showPicture(second)).toBe(166)
  await nameCard(second, '巷口文具')
  await breakHosts(page, '')
  // The name was written in the other tab, and the first one must pick it up with its next load.
  expect(await loadCards(page)).toContain('巷口文具')
})

test('cards are kept as soon as the database engine can be loaded', async ({ page, context }) => {
  await startApp(page, 'yijun')
  await context.route('**/*.wasm', (engine) => engine.abort())
  // Without the engine, the loader gives no list at all, which differs from an empty one.
  expect(await loadCards(page)).toBeUndefined()
  await context.unroute('**/*.wasm')
  // The page was not reloaded: a failed attempt to load the engine must not stop the next one.
  expect(await loadCards(page)).toHaveLength(5)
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
  // Another member signs in on the same page, and the colour kept for the last one must give way.
  await startApp(page, 'jiahao')
  await loadCommunities(page)
  await expectColour(page, '#0a746b')
})
