/*
 * Checks how ad blocks load, choose, show and log their cards. The real store and card logic run
 * here, while the request, analytics, reactions and page events are mocked. Tests either put ads
 * into the store before mounting, so that a block takes its card at once, or let the mocked
 * request store them, so that the block gets its card from the change in the store. Since the
 * store and its card counter outlive a test, they are reset before each one.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { appUserGetAd } from '@/backend/endpoints/ads'
import { useAdvertisingStore, type Ad } from '@/backend/store/advertising'
import { useAppStore } from '@/backend/store/appStore'
import { toggleReaction } from '@/navigation/links/reactions'
import AdCard from './AdCard.vue'

const isInFront = ref(false)
vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront }) }))
vi.mock('@/base/analytics')
vi.mock('@/backend/endpoints/ads')
vi.mock('@/navigation/links/reactions')
enableAutoUnmount(afterEach)

const store = useAdvertisingStore()
/**
 * Type 0 is shown as a picture and 2 as a video; 1 has no way to be shown.
 */
const picture = (id: string, MediaType = 0): Ad => ({ ComponentId: id, Medias: [{ MediaType, Path: id }] })

function storeAds(ad_card: Ad[], CacheLifetime = '2999-01-01 00:00:00') {
  store.adStorage = { ad_card }
  store.adSetting = { CacheLifetime, IntervalBlock: 3 }
}
const answerWith = (...answer: Parameters<typeof storeAds>) =>
  vi.mocked(appUserGetAd).mockImplementation(async () => {
    // Without this wait the ads would be stored while the first block is still being set up,
    // before it watches the store, and it would stay empty.
    await Promise.resolve()
    storeAds(...answer)
    return {} as never
  })

async function showBlocks(count: number) {
  const blocks = Array.from({ length: count }, () => mount(AdCard))
  await flushPromises()
  return blocks.map((block) => block.findAll('img')[0]?.attributes('src') ?? null)
}

beforeEach(() => {
  vi.resetAllMocks()
  store.resetAdvertising()
  useAppStore().communityPoc = false
})

it('loads once for all blocks, which show the cards in turn', async () => {
  answerWith(['a', 'b', 'c'].map((id) => picture(id)))
  // The counter runs on across both calls: a and b, then c, and back to a. The second pair finds
  // unexpired ads and doesn't ask again.
  expect([await showBlocks(2), await showBlocks(2)]).toEqual([
    ['a', 'b'],
    ['c', 'a'],
  ])
  expect(appUserGetAd).toHaveBeenCalledOnce()
})

it('shows an answer that has already expired without asking again, also when its list is shorter', async () => {
  storeAds(
    ['a', 'b', 'c'].map((id) => picture(id)),
    '2000-01-01 00:00:00',
  )
  // The counter points at the third card, but the new answer has two, so the choice falls back to
  // the first.
  store.adCardShowed = 2
  answerWith([picture('x'), picture('y')], '2000-01-01 00:00:00')
  expect(await showBlocks(1)).toEqual(['x'])
  expect(appUserGetAd).toHaveBeenCalledOnce()
})

it('stays empty after a failed request, and lets the next block try again', async () => {
  // The failure leaves no ads stored and the loading flag lowered, which is what lets the next
  // block ask again.
  vi.mocked(appUserGetAd).mockRejectedValue(new Error('offline'))
  expect(await showBlocks(1)).toEqual([null])
  answerWith([picture('a')])
  expect(await showBlocks(1)).toEqual(['a'])
})

it('neither loads nor shows anything in trial communities', async () => {
  useAppStore().communityPoc = true
  expect([await showBlocks(1), vi.mocked(appUserGetAd).mock.calls]).toEqual([[null], []])
})

it.each([picture('sound', 1), { ComponentId: 'blank' }])('takes no room for the card $ComponentId', (card) => {
  storeAds([card])
  expect(mount(AdCard).find('.ad-card').exists()).toBe(false)
})

it("hides a video card whose file doesn't load", async () => {
  storeAds([picture('clip', 2)])
  const block = mount(AdCard)
  await block.get('video').trigger('error')
  expect(block.find('.ad-card').exists()).toBe(false)
})

it("runs only the more button's own reaction", async () => {
  const more = { ComponentId: 'more', Title: '更多', Reaction: { Path: 'app://more' } }
  // The card has a reaction of its own, so a click that also reached it would add a second call.
  storeAds([{ ...picture('a'), Reaction: { Path: 'app://card' }, SubComponents: [more] }])
  await mount(AdCard).get('.more').trigger('click')
  expect(vi.mocked(toggleReaction).mock.calls).toEqual([[more.Reaction, { trusted: true }]])
})

it('logs one exposure for each visit of the page, once the whole block is visible', async () => {
  // Holds the callbacks of observers that are still connected, so a disconnected one hears no more
  // ratios.
  const watching = new Set<(entries: object[]) => void>()
  vi.stubGlobal('IntersectionObserver', function (report: (entries: object[]) => void) {
    return { observe: () => watching.add(report), disconnect: () => watching.delete(report) }
  })
  async function exposuresAfter(inFront: boolean, ...ratios: number[]) {
    isInFront.value = inFront
    await flushPromises()
    for (const intersectionRatio of ratios) for (const report of watching) report([{ intersectionRatio }])
    return vi.mocked($firebaseLogEvent).mock.calls.length
  }
  storeAds([picture('a')])
  await showBlocks(1)
  // Half a block doesn't count. The first 1 logs and disconnects, so the following 0 and 1 reach
  // nobody. Leaving the page logs nothing, and coming back creates a new observer, which brings
  // the count to 2.
  expect(await exposuresAfter(true, 0.5)).toBe(0)
  expect(await exposuresAfter(true, 1, 0, 1)).toBe(1)
  expect(await exposuresAfter(false, 1)).toBe(1)
  expect(await exposuresAfter(true, 1)).toBe(2)
  expect($firebaseLogEvent).toHaveBeenLastCalledWith('AD_view_ad_card', 'a')
})
