/*
 * Plays out what happens when pushes, links, alarms, questions and spinners meet, on a fake clock
 * and a mocked framework7. Each test is a timeline: `pass` moves the clock, opened things and
 * outcomes add their name to `happened`, and dialogs are read from the document. `page` is the
 * effect scope that stands for the open page, and a push that opens stops it. The router, the
 * store and `isAlarmOpen` outlive a test, so what one changes there has to be put back or set
 * anew.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { sendRequest } from '@/backend/http'
import { storeMembership } from '@/backend/session/membership'
import { endExpiredSession } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm } from '../dialogs/dialogs'
import { whileWaiting } from '../dialogs/whileWaiting'
import { useAction } from '../page/useAction'
import { isAlarmOpen } from './frontView'
import {
  backIn,
  isOrdering,
  loginScreenOpen,
  openInFront,
  openInMainView,
  orderSent,
  serviceScreenOpen,
} from './screens'
import { routerOf } from './views'

// One router stands for the views, whichever is asked for, so a test that locks it or renames its
// route does so for them all.
vi.mock('framework7-vue', () => {
  const page = { history: ['/'], currentRoute: { name: 'BAalertDetail' } }
  const router = { allowPageChange: true, navigate: vi.fn(), view: { el: document.body }, ...page }
  return {
    f7: {
      routes: [{ name: 'serviceOption' }],
      views: { get: () => ({ router }) },
      loginScreen: { open: vi.fn(), close: vi.fn() },
    },
  }
})

const happened: string[] = []
/**
 * Once the scope is stopped, `run` returns undefined, hence the `?.` after it in the tests.
 */
let page = effectScope()

/** Opens a page, as a tapped push does, which ends the one that is open. */
const openByPush = (name = 'push') =>
  openInMainView(
    () => {
      page.stop()
      happened.push(name)
    },
    { isInterruption: true },
  )

const openLink = () => openInMainView(() => happened.push('link'))

/** The host answers after two seconds. */
const write = () => sendRequest({ method: 'POST', base: 'https://host.test', path: 'Booking' })

/**
 * Counts open dialogs only, so a question that is hidden below an alarm is missing here until it
 * is shown again.
 */
const questions = () => [...document.querySelectorAll('dialog.device-modal[open] h2')].map((title) => title.textContent)
const isSpinnerOpen = () => document.querySelector('.device-spinner[open]') !== null
const answer = (name: string) =>
  [...document.querySelectorAll<HTMLElement>('dialog[open] button')]
    .find(({ textContent }) => textContent === name)
    ?.click()
/**
 * The async variant also lets promises settle between the timers, which the chains of requests and
 * dialogs need.
 */
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', async () => {
    await new Promise((resolve) => setTimeout(resolve, 2000))
    return new Response('{"Status":1}')
  })
  // Any value but null, with which `mayCloseScreens` would agree without asking its questions.
  useAppStore().loginType = 3
  page = effectScope()
  happened.length = 0
})
afterEach(() => {
  // An alarm left open would cover the next test too, since `isAlarmOpen` belongs to the module.
  if (isAlarmOpen.value) backIn('alarmScreen')
  vi.useRealTimers()
})

it.each([{ spinner: true }, { spinner: false }])(
  'a push waits until the outcome has been told: %o',
  async (options) => {
    const book = async () => {
      await write()
      await write()
      return async () => (await $confirm({ confirmTitle: 'Booked' })) && happened.push('looked at the booking')
    }
    void page.run(() => useAction(book, options))?.run()
    await pass(1)
    void openByPush('first push')
    void openByPush('second push')
    await pass(10)
    // The two writes end after 4 seconds. Now, at 11, the unanswered question still holds both
    // pushes back.
    expect([questions(), happened]).toEqual([['Booked'], []])
    answer('確定')
    await pass(2)
    // The second push took the place of the first while both waited, and it comes after the step
    // that the answer led to.
    expect(happened).toEqual(['looked at the booking', 'second push'])
  },
)

it('a push that waits for an outcome when an alarm is tapped opens after both', async () => {
  const book = async () => {
    await write()
    return () => happened.push('booked')
  }
  void page.run(() => useAction(book, { spinner: true }))?.run()
  void openByPush()
  await pass(1)
  void openInFront(() => happened.push('alarm'))
  await pass(10)
  // The write ended at 2 seconds, but its outcome waits for the alarm to close, and the push waits
  // for the outcome.
  expect(happened).toEqual(['alarm'])
  backIn('alarmScreen')
  await pass(3)
  expect(happened).toEqual(['alarm', 'booked', 'push'])
})

it('of two alarms that are tapped at once the latest opens, and none after a step back', async () => {
  void openInFront(() => happened.push('first alarm'))
  void openInFront(() => happened.push('second alarm'))
  await pass(1)
  expect(happened).toEqual(['second alarm'])
  // The step back follows in the same tick, before this alarm has had a chance to open.
  void openInFront(() => happened.push('third alarm'))
  backIn('alarmScreen')
  await pass(1)
  expect(happened).toEqual(['second alarm'])
})

it('what was open before an alarm waits below it, and a question on its page ends with the next alarm', async () => {
  // Lasts longer than the 6 seconds or so under the alarms, so the spinner has to come back
  // afterwards.
  void whileWaiting(new Promise((resolve) => setTimeout(resolve, 20_000)))
  void $confirm({ confirmTitle: 'Before' })
  await pass(0.1)
  expect([questions(), isSpinnerOpen()]).toEqual([['Before'], true])
  void openInFront(() => happened.push('alarm'))
  await pass(0.1)
  expect([questions(), isSpinnerOpen()]).toEqual([[], false])

  void $confirm({ confirmTitle: 'Close this alarm?' })
  const closeAlarm = page.run(() => useAction(write, { spinner: true }))
  void closeAlarm?.run()
  await pass(1)
  expect(isSpinnerOpen()).toBe(true)
  void openInFront(() => happened.push('next alarm'))
  await pass(2)
  // The question asked on the first alarm is gone for good, unlike 'Before', which belongs to the
  // page below and returns later.
  expect([questions(), happened]).toEqual([[], ['alarm', 'next alarm']])
  // The first write began at 0.2 seconds and ended at 2.2, so this one, at 3.2, is a new run with
  // its own spinner.
  void closeAlarm?.run()
  await pass(1)
  expect(isSpinnerOpen()).toBe(true)
  await pass(2)
  expect(isSpinnerOpen()).toBe(false)

  backIn('alarmScreen')
  await pass(0.1)
  expect([questions(), isSpinnerOpen()]).toEqual([['Before'], true])
  await pass(20)
  expect(isSpinnerOpen()).toBe(false)
  // Answered so that the question does not stay open for the next test.
  answer('取消')
})

it('a push that is tapped on an alarm ends the questions below it', async () => {
  void $confirm({ confirmTitle: 'Before' })
  void openInFront(() => happened.push('alarm'))
  await pass(1)
  void openByPush()
  await pass(2)
  // A step back from the alarm would have shown 'Before' again. The push replaces the page that
  // asked, so the question ends with it.
  expect([questions(), happened, isAlarmOpen.value]).toEqual([[], ['alarm', 'push'], false])
})

it('an alarm opens once the page before has slid in, and a screen on which nothing opens closes', async () => {
  const router = routerOf('alarmScreen')
  router.allowPageChange = false
  void openInFront(() => happened.push('alarm'))
  await pass(1)
  expect(happened).toEqual([])
  router.allowPageChange = true
  await pass(1)
  expect([happened, isAlarmOpen.value]).toEqual([['alarm'], true])
  // With this route name in front, the screen counts as one on which nothing has opened.
  Object.assign(router.currentRoute, { name: 'emptyPage' })
  void openInFront(() => {})
  await pass(1)
  // Put back before the check, so that a failure does not leave the shared router renamed.
  Object.assign(router.currentRoute, { name: 'BAalertDetail' })
  expect(isAlarmOpen.value).toBe(false)
})

it('a push opens once the page before has slid in', async () => {
  const router = routerOf('main')
  router.allowPageChange = false
  void openByPush()
  await pass(1)
  expect(happened).toEqual([])
  router.allowPageChange = true
  await pass(1)
  expect(happened).toEqual(['push'])
})

it('neither a spinner nor a message covers an alarm when work from before takes its next step', async () => {
  const book = async () => {
    await write()
    await whileWaiting(write())
    return () => happened.push('booked')
  }
  void page.run(() => useAction(book))?.run()
  await pass(1)
  void openInFront(() => happened.push('alarm'))
  await pass(2)
  // At 3 seconds the second write is under way and would show its spinner, were it not for the
  // alarm.
  expect(isSpinnerOpen()).toBe(false)
  void page.run(() => useAction(write, { spinner: true }))?.run() // of the alarm's own page
  await pass(1)
  expect(isSpinnerOpen()).toBe(true)
  await pass(10)
  // The work from before ended at 4 seconds. Its message is still held back at 14, until the alarm
  // closes.
  expect(happened).toEqual(['alarm'])
  backIn('alarmScreen')
  await pass(1)
  expect([happened, isSpinnerOpen()]).toEqual([['alarm', 'booked'], false])
})

it('a push does not wait for an action that waits for the user, or for the push itself', async () => {
  void page.run(() => useAction(() => new Promise(() => {})))?.run()
  // This action ends only when the push has opened, so a push that waited for it would wait
  // forever.
  void page.run(() => useAction(() => openByPush()))?.run()
  await pass(1)
  expect(happened).toEqual(['push'])
})

/**
 * Members differ only in the middle part, which holds the account id as base64 JSON.
 */
const tokenOf = (id: string) => `head.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.signature`

it.each([
  ['the member comes back', { loginType: 3, AccessToken: tokenOf('yijun') } as const, ['link', 'push']],
  ['somebody else signs in', { loginType: 3, AccessToken: tokenOf('zhihao') } as const, ['link']],
  ['somebody skips the sign-in', { loginType: 0 } as const, ['link']],
])('what was tapped after a session has expired, when %s', async (_, next, opened) => {
  // The round before leaves `next` signed in, so each one starts with the same member and lets
  // that session expire again.
  for (const open of [openLink, openByPush]) {
    storeMembership({ loginType: 3, AccessToken: tokenOf('yijun') })
    useAppStore().setLoginStatus()
    endExpiredSession()
    void open()
    await pass(1)
    storeMembership(next)
    useAppStore().setLoginStatus()
    await pass(1)
  }
  // A link opens whoever signs in, but a push only for the member it was tapped under.
  expect(happened).toEqual(opened)
})

it('of several pushes that are tapped before a new sign-in, the latest opens', async () => {
  storeMembership({ loginType: 3, AccessToken: tokenOf('yijun') })
  useAppStore().setLoginStatus()
  endExpiredSession()
  for (const name of ['first push', 'second push']) {
    void openByPush(name)
    await pass(1)
  }
  storeMembership({ loginType: 3, AccessToken: tokenOf('yijun') })
  useAppStore().setLoginStatus()
  await pass(1)
  expect(happened).toEqual(['second push'])
})

it('an order can be lost until it is sent, and so can the next one', async () => {
  const seen: boolean[] = []
  // The second `serviceScreenOpen` shows that a sent order does not cover the next one, and the
  // push shows that leaving ends the order.
  for (const change of [serviceScreenOpen, orderSent, serviceScreenOpen, openByPush]) {
    void change()
    await pass(1)
    seen.push(isOrdering())
  }
  expect(seen).toEqual([true, false, true, false])
})

it.each([
  ['a login page that this version lacks', () => loginScreenOpen('/member/guestMemberLogin'), '暫時不用'],
  ['a step that this version lacks', () => serviceScreenOpen('serviceCheckout'), '暫時不用'],
  ['an order from a trial community', () => serviceScreenOpen(), '確定'],
])('explains instead of opening %s', async (what, open, button) => {
  const store = useAppStore()
  store.servicePageOpen = false
  // The row's title decides this: without the word 'trial' in it, the last case would no longer be
  // a trial community.
  store.communityPoc = what.includes('trial')
  void open()
  await pass(1)
  // One explanation is shown, and neither screen has opened behind it.
  expect([questions().length, store.loginPageOpen, store.servicePageOpen]).toEqual([1, false, false])
  answer(button)
  await pass(1)
  expect(questions()).toEqual([])
})
