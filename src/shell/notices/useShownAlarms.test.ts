/*
 * Checks when an alarm that a page draws counts as seen, and when it still needs a notice. Refs
 * play the page's state, a faked rectangle places the card, and an effect scope stands for the
 * page's lifetime. The first test looks at the moment of drawing, the second at what leaving the
 * page after some seconds does.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { computed, effectScope, ref } from 'vue'
import { fakeBackEnd } from '@/backend/fakeBackEnd'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { alarmsToTell, useShownAlarms } from './useShownAlarms'

/**
 * Leaving the page clears `isCurrent`, while something on top of it sets `isCovered`. Both end
 * `isInFront`, but just leaving can mark alarms as seen.
 */
const isCurrent = ref(true)
const isCovered = ref(false)
vi.mock('../page/usePageEvents', () => ({
  usePageEvents: () => ({ isInFront: computed(() => isCurrent.value && !isCovered.value), isCurrent }),
}))

const card = document.createElement('div')
/**
 * What counts is the centre of the card: a top of 100 puts it at (150, 140), and 5000 puts it far
 * below the visible part.
 */
const place = (top: number) => vi.spyOn(card, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, top, 300, 80))
let page = effectScope()

beforeEach(() => {
  localStorage.clear()
  fakeBackEnd({})
  isCurrent.value = true
  isCovered.value = false
  page = effectScope()
  place(100)
})
afterEach(() => {
  // Comes before the real timers return, so that the interval is cleared by the same fake clock
  // that made it. It also takes the keys out of the set that all pages share.
  page.stop()
  vi.useRealTimers()
  vi.restoreAllMocks()
  document.body.replaceChildren()
  useAppStore().shownBrowsers = []
})

/**
 * The key is the title of the case, so alarms of different cases can't be mistaken for each other.
 */
function receive(key: string) {
  const push = { title: '', message: '', additionalData: { foreground: true } }
  void useOpenAlarms().expectAlarm({ key, comId: '1', what: key, level: 4, time: '', heardAt: Date.now(), push })
}

it.each<[string, boolean, () => unknown]>([
  ['on the screen', true, () => {}],
  ['further down', false, () => place(5000)],
  ['in the background', false, () => vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)],
  ['below a dialog', false, () => (document.body.innerHTML = '<dialog open></dialog>')],
  ['below a web page', false, () => (useAppStore().shownBrowsers = [{} as never])],
])('an alarm that a page draws %s has been seen: %s', (key, isSeen, cover) => {
  cover()
  const alarms = useOpenAlarms()
  receive(key)
  const isUnseen = () => alarms.unseen.some((alarm) => alarm.key === key)
  const isTold = () => alarmsToTell().some((alarm) => alarm.key === key)
  page.run(() => useShownAlarms(ref(card), () => [key], { isOwnPage: false })) // as on the home page
  // The home page never marks an alarm as seen at this point. If the card is visible, it merely
  // holds the notice back.
  expect([isUnseen(), isTold()]).toEqual([true, !isSeen])
  // On an alarm's own page, visibility alone marks it as seen. The first look happens during the
  // call, so there is nothing to wait for.
  page.run(() => useShownAlarms(ref(card), () => [key]))
  expect(isUnseen()).toBe(!isSeen)
})

// The limit is 3000 ms: leaving after 1 s is too early, after 4 s it counts. Scrolling away resets
// the time, and a sign-in on top leaves the page current, so in both cases 4 s don't help.
it.each([
  ['leaves at once', 1, () => (isCurrent.value = false), true],
  ['goes on after a while', 4, () => (isCurrent.value = false), false],
  ['scrolls down', 4, () => place(5000), true],
  ['is shown a sign-in that is due', 4, () => (isCovered.value = true), true],
])(
  'whoever %s (after %i s) may have to be told of an alarm that the home page has shown',
  async (key, seconds, leave, isTold) => {
    vi.useFakeTimers()
    receive(key)
    page.run(() => useShownAlarms(ref(card), () => [key], { isOwnPage: false }))
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    leave()
    // Gives the check that runs every second a chance to notice the scrolling, and the watcher
    // time to react to the other changes.
    await vi.advanceTimersByTimeAsync(1000)
    expect(alarmsToTell().some((alarm) => alarm.key === key)).toBe(isTold)
  },
)
