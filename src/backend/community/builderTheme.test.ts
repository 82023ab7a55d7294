/*
 * Runs the real theme code against a scripted theme endpoint and a file store kept in a Map, then
 * looks where the effects land: the link element in the document, the app store and localStorage.
 * A test scripts the endpoint with serve, fail or answerByHand, calls checkBuilder or
 * refreshResidenceBuilder, and awaits it before checking. The page, the store and localStorage
 * outlive a test, so beforeEach resets them. The endpoint's script isn't reset, so a test that
 * asks for themes sets its own.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { deviceFiles } from '@/device/storage/files'
import { checkBuilder, refreshResidenceBuilder } from './builderCheck'
import { checkCooperationImage, getResidenceBuilder, removeBuilderEnv, removeResidenceBuilder } from './builderTheme'
import { forgetCommunities } from './communityList'
import { themeCheckTheme } from '../endpoints/communities'
import { responseWith } from '../fakeBackEnd'
import { useAppStore } from '../store/appStore'

const icon = { IconName: '報修', IconImageLink: '', IconUrlLink: 'app://index', ActionId: 1, sort_idx: 1 }

vi.mock('../endpoints/communities', () => ({ themeCheckTheme: vi.fn() }))
const ask = vi.mocked(themeCheckTheme)
vi.mock('@/device/storage/files', () => ({ deviceFiles: { find: vi.fn(), download: vi.fn(), remove: vi.fn() } }))
const { find, download, remove } = vi.mocked(deviceFiles)

/** The cached files by path, and the downloads that fail. */
const kept = new Map<string, string>()
let missing = /never/

/**
 * The id 0 of "plain" makes askForTheme resolve to null, as for a community without a theme.
 * "stone" has no icons or edition, so the store's defaults apply to it.
 */
const themes = {
  wood: {
    ConstructionMainId: 12,
    ConstructionBackgroundImgVersion: '1',
    Icons: [icon],
    Edition: 2,
    CommunityId: 'wood',
  },
  stone: { ConstructionMainId: 7, ConstructionBackgroundImgVersion: '1' },
  plain: { ConstructionMainId: 0 },
}
const answer = (id = '') => responseWith(themes[id as keyof typeof themes])
const serve = () => ask.mockImplementation((id) => Promise.resolve(answer(id)))
const fail = () => ask.mockRejectedValue(new Error('offline'))
/** Lets the test resolve the request for each community manually. */
function answerByHand() {
  // The resolvers are kept by community id, so a second request for the same id would replace the
  // first one's resolver.
  const waiting = new Map<string | undefined, () => void>()
  ask.mockImplementation((id) => new Promise((resolve) => waiting.set(id, () => resolve(answer(id)))))
  return (id: string) => waiting.get(id)?.()
}

const store = useAppStore()
const link = () => document.getElementById('_variable')?.getAttribute('href')
const folder = 'Library/Cache/cooperationBuilder/12'

beforeEach(() => {
  // Both removals also take a new claim, so an answer still on its way from an earlier test can't
  // change this one.
  removeBuilderEnv()
  removeResidenceBuilder()
  localStorage.clear()
  kept.clear()
  missing = /never/
  let version = 0
  find.mockReset().mockImplementation((path) => Promise.resolve(kept.get(path)))
  remove.mockReset().mockImplementation((path) => Promise.resolve(kept.delete(path)))
  download.mockReset().mockImplementation((address, path) => {
    if (missing.test(address)) return Promise.reject(new Error('404'))
    // The counter gives each download its own address, such as "…#1" and then "…#9", so a style
    // sheet fetched again can be told from the cached one.
    kept.set(path, `${path}#${++version}`)
    return Promise.resolve(`${path}#${version}`)
  })
})

describe('the theme in force', () => {
  it("is that of the community's builder, whose files are downloaded once for each version", async () => {
    serve()
    await checkBuilder('wood')
    expect(link()).toMatch(`${folder}/css/_variable.css`)
    expect(store).toMatchObject({
      isCooperationTheme: true,
      cooperationIcons: [icon],
      edition: 2,
      constructionMainId: 12,
      communityId: 'wood',
    })
    // Seven pictures and the style sheet make eight downloads.
    expect(download).toHaveBeenCalledTimes(8)
    for (const [address] of download.mock.calls) expect(address).toMatch('/files/Builder/Production/12/')

    const before = link()
    await checkBuilder('wood')
    expect([download.mock.calls.length, link()]).toEqual([8, before])

    // The stored version "1" no longer matches, so all eight files are requested again: 8 + 8 =
    // 16, counting the banner that fails. Its copy from version 1 must go, or the new theme would
    // show an old picture.
    themes.wood.ConstructionBackgroundImgVersion = '2'
    missing = /banner/
    await checkBuilder('wood')
    expect(download).toHaveBeenCalledTimes(16)
    expect(link()).not.toBe(before)
    expect(kept.has(`${folder}/img/banner.webp`)).toBe(false)
  })

  // Each row reaches removeBuilderEnv by another way: a null theme, a style sheet that can't be
  // downloaded, and a failed request with the fallback switched off.
  it.each([
    ['of a community without one', () => serve(), 'plain', {}],
    ['when its style sheet is missing', () => (missing = /css/), 'stone', {}],
    ['when nobody can tell, after a change of the community', () => fail(), 'stone', { fallbackToCacheOnError: false }],
  ])("gives way to the app's own look %s", async (_, change, community, options) => {
    serve()
    await checkBuilder('wood')
    change()
    await checkBuilder(community, options)
    expect([link(), localStorage.getItem('cooperationBuilder')]).toEqual([undefined, null])
    expect(store).toMatchObject({ isCooperationTheme: false, cooperationIcons: [], edition: 0, constructionMainId: 0 })
  })

  it('comes back after a start without a network, as long as its style sheet is there', async () => {
    serve()
    await checkBuilder('wood')
    // A restart loses the page and the store but keeps localStorage. Since removeBuilderEnv
    // deletes the record too, it is saved here and put back afterwards.
    const [address, record] = [link(), localStorage.getItem('cooperationBuilder') ?? '']
    removeBuilderEnv()
    localStorage.setItem('cooperationBuilder', record)
    fail()
    await checkBuilder('wood')
    expect([link(), store.constructionMainId]).toEqual([address, 12])
    kept.clear()
    await checkBuilder('wood')
    expect([link(), store.constructionMainId]).toEqual([undefined, 0])
  })

  it.each([
    [['wood', 'plain', 'stone'], 7],
    [['plain', 'stone', 'wood'], 7],
    [['stone', 'plain', 'wood'], 7],
  ])('is the one asked for last, when the answers come in the order %o', async (order, builder) => {
    const release = answerByHand()
    // Each call reaches the endpoint before its first await, so all three resolvers are waiting
    // when the answers are released. "stone" has the newest claim, hence 7 in each row.
    const checks = ['wood', 'plain', 'stone'].map((id) => checkBuilder(id))
    order.forEach(release)
    await Promise.all(checks)
    expect(store.constructionMainId).toBe(builder)
  })

  it('does not come back after the homes have gone by an answer that was on its way', async () => {
    const release = answerByHand()
    const checks = [checkBuilder('wood', { isResidence: true }), refreshResidenceBuilder('stone')]
    // This takes new claims on the theme and on the residence builder, which makes both pending
    // answers stale.
    forgetCommunities()
    release('wood')
    release('stone')
    await Promise.all(checks)
    expect([link(), store.isCooperationTheme, getResidenceBuilder()]).toEqual([undefined, false, null])
  })
})

it("the home's builder is remembered apart from the theme in force", async () => {
  serve()
  await checkBuilder('wood', { isResidence: true })
  await checkBuilder('stone')
  expect(getResidenceBuilder()?.ConstructionMainId).toBe(12)
  // A failed request leaves the record alone. Only an answer without a theme, as for "plain"
  // below, removes it.
  fail()
  await refreshResidenceBuilder('stone')
  expect(getResidenceBuilder()?.ConstructionMainId).toBe(12)
  serve()
  await refreshResidenceBuilder('stone')
  expect([getResidenceBuilder()?.ConstructionMainId, store.constructionMainId]).toEqual([7, 7])
  await refreshResidenceBuilder('plain')
  expect(getResidenceBuilder()).toBeNull()
  localStorage.setItem('residenceBuilder', '{"ConstructionBackgroundImgVersion":"1"}')
  expect(getResidenceBuilder()).toBeNull()
})

it('a picture of the theme is fetched when it is missing, and replaced when it can not be had', async () => {
  // Without a third argument the stored theme is used. There is none here, so the fallback returns
  // before the cache is searched.
  expect(await checkCooperationImage('banner.webp', 'own.png')).toBe('own.png')
  expect(find).not.toHaveBeenCalled()
  const builder = { ConstructionMainId: 12 }
  const address = await checkCooperationImage('banner.webp', 'own.png', builder)
  expect(address).toMatch(`${folder}/img/banner.webp`)
  expect(await checkCooperationImage('banner.webp', 'own.png', builder)).toBe(address)
  expect(download).toHaveBeenCalledTimes(1)
  missing = /background/
  expect(await checkCooperationImage('background.webp', 'own.png', builder)).toBe('own.png')
})
