import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { fakeBackEnd } from '@/backend/fakeBackEnd'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { alarmsToTell, useShownAlarms } from './useShownAlarms'

vi.mock('../page/usePageEvents', () => ({
  usePageEvents: () => ({ isInFront: { value: true }, isCurrent: { value: true } }),
}))

const card = document.createElement('div')
const place = (top: number) => vi.spyOn(card, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, top, 300, 80))
let page = effectScope()

beforeEach(() => {
  localStorage.clear()
  fakeBackEnd({})
  page = effectScope()
  place(100)
})
afterEach(() => {
  page.stop()
  vi.restoreAllMocks()
  document.body.replaceChildren()
  useAppStore().shownBrowsers = []
})

it.each<[string, boolean, () => unknown]>([
  ['on the screen', true, () => {}],
  ['further down', false, () => place(5000)],
  ['in the background', false, () => vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)],
  ['below a dialog', false, () => (document.body.innerHTML = '<dialog open></dialog>')],
  ['below a web page', false, () => (useAppStore().shownBrowsers = [{} as never])],
])('an alarm that a page draws %s has been seen: %s', (key, isSeen, cover) => {
  cover()
  const alarms = useOpenAlarms()
  const push = { title: '', message: '', additionalData: { foreground: true } }
  void alarms.expectAlarm({ key, comId: '1', what: key, level: 4, time: '', heardAt: Date.now(), push })
  const isUnseen = () => alarms.unseen.some((alarm) => alarm.key === key)
  const isTold = () => alarmsToTell().some((alarm) => alarm.key === key)
  page.run(() => useShownAlarms(ref(card), () => [key], { isOwnPage: false })) // as on the home page
  expect([isUnseen(), isTold()]).toEqual([true, !isSeen])
  page.run(() => useShownAlarms(ref(card), () => [key]))
  expect(isUnseen()).toBe(!isSeen)
})
