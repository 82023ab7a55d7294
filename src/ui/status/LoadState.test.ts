/*
 * Checks what `LoadState` shows for waiting, failure and emptiness, and when it asks for a retry,
 * by button or by itself once the network returns.
 */
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import LoadState from './LoadState.vue'
import { reconnections } from './retryOnReconnect'

/**
 * Waiting hides an earlier failure, as in the fourth row, but not content that is already there,
 * as in the last.
 */
const states = [
  { waiting: true, failure: null, empty: true, shows: '載入中...' },
  { waiting: false, failure: 'offline', empty: true, shows: '網路狀態異常' },
  { waiting: false, failure: 'failed', empty: true, shows: '發生了些錯誤' },
  { waiting: true, failure: 'failed', empty: true, shows: '載入中...' },
  { waiting: false, failure: null, empty: true, shows: 'no parcels' },
  { waiting: false, failure: null, empty: false, shows: '2 parcels' },
  { waiting: true, failure: null, empty: false, shows: '2 parcels' },
] as const

it.each(states)('shows "$shows" when waiting: $waiting, failure: $failure, empty: $empty', ({ shows, ...props }) => {
  const state = mount(LoadState, { props, slots: { default: '2 parcels', empty: 'no parcels' } })
  // Several rows share a text, so the expected one is filtered out by its text and not by its row.
  const others = new Set(states.map((state) => state.shows).filter((text) => text !== shows))
  expect(state.text()).toContain(shows)
  for (const other of others) expect(state.text()).not.toContain(other)
})

it.each([true, false])('offers another try after a failure, and keeps any content (empty: %s)', async (empty) => {
  const props = { waiting: false, failure: 'failed', empty } as const
  const state = mount(LoadState, { props, slots: { default: '2 parcels' } })
  expect(state.text().includes('2 parcels')).toBe(!empty)
  await state.get('button').trigger('click')
  expect(state.emitted('retry')).toHaveLength(1)
})

// Only a failure without content retries by itself. The covered page has 0 retries at first, and
// its one retry follows when it comes back to the front.
it.each([
  { failure: 'offline', empty: true, page: 'page-current', retries: 1 },
  { failure: 'offline', empty: false, page: 'page-current', retries: 0 },
  { failure: 'offline', empty: true, page: 'page-previous', retries: 0 },
  { failure: null, empty: true, page: 'page-current', retries: 0 },
] as const)(
  'retries $retries times on a $page when the network returns (failure: $failure, empty: $empty)',
  async ({ failure, empty, page, retries }) => {
    // `retryOnReconnect` searches the ancestors for `.page-previous`, so the class must be on an
    // element around the component.
    const attachTo = document.createElement('div')
    attachTo.className = page
    const state = mount(LoadState, { props: { waiting: false, failure, empty }, attachTo })
    reconnections.value++
    await nextTick()
    expect(state.emitted('retry') ?? []).toHaveLength(retries)
    // On a current page nothing listens for this event, so the count must stay as it was.
    attachTo.dispatchEvent(new Event('page:afterin'))
    expect(state.emitted('retry') ?? []).toHaveLength(page === 'page-previous' ? 1 : retries)
  },
)
