/*
 * Runs the home layout through loads, a sign-out and a change of community, with the layout
 * request and the lazy requests mocked. `serve` sets the layout that a `load` receives; a lazy
 * request then waits in `requests` until `answer` resolves it, so a test chooses the order of
 * arrival. A second `useHomeLayout()` stands for the next start, since it reads what the first one
 * stored in `localStorage`.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { componentGetHome } from '@/backend/endpoints/homeContent'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import type { MemberComponent } from '@/backend/serverDriven'
import { useAppStore } from '@/backend/store/appStore'
import { lazyApiGetData } from '@/navigation/links/reactions'
import { useHomeLayout } from './useHomeLayout'

vi.mock('@/backend/endpoints/homeContent')
vi.mock('@/navigation/links/reactions')

const lazy = (Path: string, Name = 'info_1x'): MemberComponent => ({
  ComponentId: Path,
  Style: { Name },
  HttpMethod: 'POST',
  Path,
})
const serve = (...SubComponents: MemberComponent[]) =>
  vi.mocked(componentGetHome).mockResolvedValue(responseWith({ SubComponents }))

/** The lazy requests in the order they were sent; calling one answers it. */
let requests: ((Title: string) => void)[] = []
async function answer(index: number, title: string) {
  requests[index]?.(title)
  await flushPromises()
  // Lets the delayed write of the layout, 100 ms after the last change, reach `localStorage`.
  vi.advanceTimersByTime(100)
}
const titlesOf = (record?: MemberComponent | null) => record?.SubComponents?.map((item) => item?.Title)

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  localStorage.clear()
  requests = []
  // The answer repeats the style, because a record is matched with its former one by id and style
  // name.
  vi.mocked(lazyApiGetData).mockImplementation(
    ({ Style }) => new Promise((resolve) => requests.push((Title) => resolve({ Style, ...{ Title } }))),
  )
})
afterEach(() => vi.useRealTimers())

it('loads the lazy sections, and the next start shows them without a request', async () => {
  // Just the first is requested: `welcome` isn't a lazy style, and `Banner` with a capital matches
  // no style.
  serve(lazy('/a'), lazy('/b', 'welcome'), lazy('/c', 'Banner'))
  await useHomeLayout().load()
  await answer(0, 'loaded')

  const { data } = useHomeLayout()
  expect(data.value?.cacheMode).toBe(true)
  expect(titlesOf(data.value)).toEqual(['loaded', undefined, undefined])
  expect(requests).toHaveLength(1)
})

it('ignores the content of an earlier load, and keeps the former content until the new one arrives', async () => {
  serve(lazy('/a'))
  const { data, load } = useHomeLayout()
  await load()
  await answer(0, 'first')
  await load()
  await load()
  // Request 1 belongs to the second load, which the third has replaced, so its content is dropped.
  await answer(1, 'stale')
  expect(titlesOf(data.value)).toEqual(['first'])
  await answer(2, 'latest')
  expect(titlesOf(data.value)).toEqual(['latest'])
})

it("loads a board's tabs one by one, and keeps the layout when the host refuses", async () => {
  serve({ Style: { Name: 'main' }, SubComponents: [lazy('/a', 'main_2x2'), lazy('/b', 'main_3x2')] })
  const { data, load } = useHomeLayout()
  await load()
  // The tabs are answered in reverse, and each must still land in its own place.
  await answer(1, 'second')
  await answer(0, 'first')
  vi.mocked(componentGetHome).mockRejectedValue(refusalWith())
  await load()
  expect(titlesOf(data.value?.SubComponents[0])).toEqual(['first', 'second'])
})

it('leaves a section out whose content never came, and keeps one that has former content', async () => {
  serve(lazy('/a'), lazy('/b'))
  const { data, load } = useHomeLayout()
  await load()
  await answer(0, 'first')
  // From here on the lazy requests fail: `/a` keeps its former content, while `/b`, still a
  // placeholder, loses its style and draws nothing.
  vi.mocked(lazyApiGetData).mockRejectedValue(new Error())
  await load()
  await flushPromises()
  expect(data.value?.SubComponents.map(({ Style }) => Style?.Name)).toEqual(['info_1x', undefined])
})

it("neither shows nor stores a member's answers after a sign-out", async () => {
  const store = useAppStore()
  store.loginStatus = true
  const quiz = JSON.stringify({ Id: 7, Title: '早餐吃什麼？', Answered: true })
  serve({ Style: { Name: 'quiz themed' }, SubComponents: [{ Description: [quiz] }, null] })
  const { data, load } = useHomeLayout()
  await load()
  vi.advanceTimersByTime(100)
  expect(localStorage.getItem('indexCacheData')).toContain('早餐')
  store.loginStatus = false
  await nextTick()
  vi.advanceTimersByTime(100)
  // The second layout is read from storage. Replacing the word in the text works because rewriting
  // the quiz keeps the order of its fields.
  for (const layout of [data, useHomeLayout().data])
    expect(layout.value?.SubComponents[0]?.SubComponents).toEqual([{ Description: [quiz.replace('true', 'false')] }])
})

it('shows nothing of a community that is no longer selected, even if the new one has no answer', async () => {
  const store = useAppStore()
  const communities = ['1', '2'].map((id) => ({ id, community: id, default_community: id === '1' }))
  store.comInfo = communities
  serve({ Title: 'of 1' })
  const { data, load } = useHomeLayout()
  await load()
  vi.advanceTimersByTime(100)
  expect(titlesOf(data.value)).toEqual(['of 1'])

  store.setSelectedCommunity('2')
  vi.mocked(componentGetHome).mockRejectedValue(new Error())
  await load()
  // The stored copy still belongs to community 1; it is hidden rather than deleted, so it shows
  // again below once 1 is selected.
  expect([data.value, useHomeLayout().data.value]).toEqual([null, null])
  store.setSelectedCommunity('1')
  expect(titlesOf(useHomeLayout().data.value)).toEqual(['of 1'])
  store.comInfo = null
})
