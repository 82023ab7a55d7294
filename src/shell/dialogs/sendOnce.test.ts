/*
 * Checks when a write or a payment may go out again after an earlier one about the same subject,
 * and what the user is told. `send` and `pay` run the real code with a chosen answer and note
 * "sent" in `events`, the mocked question notes "asked", and `outcomeOf` returns and empties that
 * list. Calls within a test build on each other through the notes that earlier ones have left, so
 * their order matters, while `beforeEach` resets the storage, the events and the clock between
 * tests.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { refusalWith } from '@/backend/fakeBackEnd'
import { $sleep } from '@/base/data'
import { interruptedRequests } from '@/backend/cache/sent'
import { ApiFailure, LostWrite } from '@/backend/http'
import { storeMembership } from '@/backend/session/membership'
import { removeMember } from '@/backend/session/signOut'
import { deviceAlert, showChoices } from '@/device/dialogs/dialogs'
import { isAlarmOpen } from '../router/frontView'
import { payOnce, sendOnce, type Payment } from './sendOnce'

vi.mock('@/device/dialogs/dialogs')

const minute = 60_000
const day = 1440 * minute
const pass = (time: number) => vi.setSystemTime(Date.now() + time)

let events: string[]
/** The button that is tapped in the question. */
let answer: string

beforeEach(() => {
  // Only the date is faked, so `$sleep` and promises run in real time while `pass` moves the
  // clock. It starts a minute before midnight on 10 March (months count from 0), so that a short
  // step leads to the next date.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 10, 23, 59) })
  localStorage.clear()
  events = []
  answer = '取消'
  vi.mocked(showChoices).mockImplementation(({ buttons }) => {
    events.push('asked')
    // A button that the question doesn't offer counts as dismissing it, so an `answer` meant for
    // one kind of question can't confirm another.
    return Promise.resolve(buttons.includes(answer) ? answer : null)
  })
  return () => vi.useRealTimers()
})

const signIn = (id: string) =>
  storeMembership({ loginType: 3, AccessToken: `.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.` })

const answers = {
  done: () => Promise.resolve({ Data: null, isWrite: true }),
  refused: () => Promise.reject(refusalWith()),
  failed: () => Promise.reject(refusalWith(500001)),
  lost: () => Promise.reject(new LostWrite('no answer')),
  missing: () => new Promise<never>(() => {}), // the app ends meanwhile
}

/** Resolves to what happened: "asked", "sent" or both. */
async function outcomeOf(work: Promise<unknown>) {
  await Promise.race([work.catch(() => undefined), $sleep(300)]) // some requests never end
  return events.splice(0).join(', ')
}

const send = (subject: string, answered: keyof typeof answers) =>
  outcomeOf(
    sendOnce({ subject, title: subject }, () => {
      events.push('sent')
      return answers[answered]()
    }),
  )

const bill = { subject: 'bill 1001', title: '管理費', way: 'transfer' } as const

/** A bill of $3000 by default, of which $1000 is paid. */
const pay = (outcome: string, { way = bill.way, booked = 1000, amount = 2000 }: Partial<Payment> = {}) =>
  outcomeOf(
    payOnce({ ...bill, way, booked, amount }, () => {
      // It doesn't call `begin`: `payOnce` does so itself if the outcome is "paid", "unknown" or
      // "leftAtBank".
      events.push('sent')
      return Promise.resolve(outcome)
    }),
  )

it.each([
  ['done', 'sent'],
  ['refused', 'sent'],
  ['lost', 'asked'],
  ['failed', 'asked'],
  ['missing', 'asked'],
] as const)('after a response that is %s, the same is %s', async (response, expected) => {
  expect(await send('visitor 7', response)).toBe('sent')
  removeMember()
  pass(2 * minute) // to the next date
  expect(await send('visitor 7', 'done')).toBe(expected)
  expect(await send('visitor 8', 'done')).toBe('sent')
  // Where the question was declined, the first note is still there. It is now a day and two
  // minutes old, which is too old to ask about.
  pass(day)
  expect(await send('visitor 7', 'done')).toBe('sent')
})

it("doesn't call it a failure if a host fails, as it may have acted before", async () => {
  const sending = (response: 'failed' | 'refused') =>
    sendOnce({ subject: `facility ${response}`, title: 'KTV' }, answers[response])
  await expect(sending('failed')).rejects.toBeInstanceOf(LostWrite)
  await expect(sending('refused')).rejects.toBeInstanceOf(ApiFailure)
})

it('asks until the user wants to go on, and again only if the repeat is lost, too', async () => {
  await send('visitor 7', 'lost')
  await send('visitor 8', 'done')
  pass(10 * minute)
  for (let times = 0; times < 2; times++) expect(await send('visitor 7', 'done')).toBe('asked')
  // It is 00:09 on the 11th by now, so `timeText` gives the date of the lost request instead of
  // "today".
  expect(vi.mocked(showChoices).mock.lastCall?.[0].message).toMatch(/^03\/10 23:59 送出後沒有收到回覆/)
  answer = '仍要送出'
  // Going on forgets the lost request, and a refusal leaves no new note, so the next one is sent
  // unasked.
  expect(await send('visitor 7', 'refused')).toBe('asked, sent')
  expect(await send('visitor 7', 'lost')).toBe('sent')
  expect(await send('visitor 7', 'done')).toBe('asked, sent')
})

it('takes the word of a host that says by its own code that it has done nothing', async () => {
  const order = { subject: 'meal 7', title: '社區點餐', refusal: 500001 }
  // The error's code equals `refusal`, so it passes unchanged instead of becoming a `LostWrite`,
  // and the note is dropped.
  await expect(sendOnce(order, answers.failed)).rejects.toBeInstanceOf(ApiFailure)
  expect(await send('meal 7', 'done')).toBe('sent')
})

it('knows the outcome at once, although an alarm keeps it from being shown', async () => {
  const booked = sendOnce({ subject: 'visitor 7', title: '訪客登記', spinner: true }, answers.done)
  // Opens after `sendOnce` was called but before the answer can be handled, as no promise callback
  // runs in between.
  isAlarmOpen.value = true
  const told = booked.then(() => events.push('told'))
  expect(await outcomeOf(told)).toBe('')
  expect(await interruptedRequests()).toEqual([])
  expect(await send('visitor 7', 'done')).toBe('sent')
  isAlarmOpen.value = false
  expect(await outcomeOf(told)).toBe('told')
})

it('repeats a request under its key, for a host that recognises it, until it is carried out', async () => {
  const keys: number[] = []
  for (const response of ['lost', 'refused', 'done', 'done'] as const) {
    const comment = sendOnce({ subject: 'comment', title: '留言', isRecognised: true }, (key) => {
      keys.push(key)
      return answers[response]()
    })
    expect(await outcomeOf(comment)).toBe('')
    pass(minute)
  }
  // A refused repeat keeps the key, since the host may refuse what it has already done. Only the
  // third answer, "done", drops it, and the fourth request gets a new one.
  const [first, , , next] = keys
  expect(keys).toEqual([first, first, first, next])
  expect(next).not.toBe(first)
})

it('gives the same comment of another member a key of its own', async () => {
  const keys: number[] = []
  for (const member of ['yijun', 'zhihao', 'yijun']) {
    signIn(member)
    const comment = sendOnce({ subject: 'comment +1', title: '留言', isRecognised: true }, (key) => {
      keys.push(key)
      return answers.lost()
    })
    await outcomeOf(comment)
  }
  const [first, second] = keys
  // Notes are compared by sender, so the third comment finds the first one's note past that of the
  // other member.
  expect(keys).toEqual([first, second, first])
  expect(second).not.toBe(first)
})

it.each([
  ['card', 'paid', 'asked', 'asked'],
  ['card', 'unknown', 'asked', 'sent'],
  ['card', 'leftAtBank', 'asked', 'sent'],
  ['transfer', 'unknown', 'asked', 'asked'],
  ['transfer', 'leftAtBank', 'asked', 'asked'],
  ['transfer', 'cancelled', 'sent', 'sent'],
] as const)('after a %s payment that is %s, the next is %s; later, %s', async (way, outcome, atOnce, later) => {
  await pay(outcome, { way })
  // "failed" is no open outcome, so this probe leaves no note behind if it is sent, and doesn't
  // affect the next one.
  expect(await pay('failed')).toBe(atOnce)
  pass(day)
  expect(await pay('failed')).toBe(later)
  pass(20 * day) // as over the Lunar New Year
  expect(await pay('failed')).toBe(later)
  answer = outcome === 'paid' ? '再付一次' : '沒有付款'
  await pay('failed')
  expect(await pay('failed')).toBe('sent')
})

it('tells once that a payment is unconfirmed, and then resolves', async () => {
  vi.mocked(deviceAlert).mockClear()
  const lost = payOnce(bill, (begin) => {
    begin()
    return Promise.reject(new LostWrite())
  })
  expect(await lost).toBe('unknown')
  expect(await outcomeOf(payOnce({ ...bill, subject: 'bill 1002' }, () => Promise.resolve('cancelled')))).toBe('')
  expect(deviceAlert).toHaveBeenCalledOnce()
})

it('asks while a payment is still under way, but not before money can move', async () => {
  let begin = () => {}
  const unended = (start: () => void) => new Promise<never>(() => (begin = start))
  void payOnce(bill, unended)
  // `payOnce` awaits its own question first, so `begin` is only handed over after a few promise
  // steps.
  await $sleep(5)
  expect(await pay('failed')).toBe('sent')
  begin()
  expect(await pay('failed')).toBe('asked')
})

it('names the way and the time of a payment that may be on its way, until the user says that there was none', async () => {
  const question = () => vi.mocked(showChoices).mock.lastCall?.[0]
  await pay('unknown')
  pass(10 * minute)
  expect(await pay('failed')).toBe('asked')
  expect(question()?.message).toMatch(/^03\/10 23:59 的轉帳/)
  answer = '沒有付款'
  expect(await pay('leftAtBank', { way: 'card' })).toBe('asked, sent')
  expect(await pay('paid')).toBe('asked, sent')
  expect(question()?.message).toContain('今天 00:09 的信用卡付款')
  expect(await pay('failed')).toBe('asked')
  expect(question()).toMatchObject({ title: '已經付過款', buttons: ['再付一次', '取消'] }) // that one can't be denied
})

it('asks about a payment until the host has booked as much', async () => {
  // Notes that 3000 will be booked once it arrives: 1000 listed as paid plus the 2000 due. The
  // 1500 listed next falls short of that, and 3000 settles it.
  await pay('unknown')
  expect(await pay('failed', { booked: 1500, amount: 1510 })).toBe('asked') // somebody else paid, and a fee was added
  expect(await pay('failed', { booked: 3000, amount: 10 })).toBe('sent')
})

it("doesn't ask about what was paid at the bank once any part of it is booked", async () => {
  // The user may have paid any part there, so the note waits for 1001 booked, one more than
  // before. 1000 is too little, and 2500 settles it.
  await pay('leftAtBank')
  expect(await pay('failed')).toBe('asked')
  expect(await pay('failed', { booked: 2500, amount: 500 })).toBe('sent')
})

it.each([
  ['leftAtBank', '可能已經扣款'],
  ['unknown', '可能已經扣款'],
  ['lost', '可能已經扣款'],
  ['paid', '已經付過款'],
])('tells what became of a payment if the session ends meanwhile: %s', async (outcome, text) => {
  signIn('yijun')
  let end = () => {}
  const payment = payOnce(bill, async (begin) => {
    begin()
    await new Promise<void>((resolve) => (end = resolve))
    if (outcome === 'lost') throw new LostWrite()
    return outcome
  }).catch(() => {})
  // Lets `payOnce` record the sender while the member is signed in. If the member was removed
  // before, it would not notice that the session has ended, and wouldn't show the alert under the
  // bill's title.
  await $sleep(5)
  removeMember()
  end()
  await payment
  expect(vi.mocked(deviceAlert).mock.lastCall?.[0]).toMatchObject({
    title: '管理費',
    message: expect.stringContaining(text) as string,
  })
})

it('keeps the note until the follow-up is through, and if the answer lacks its result', async () => {
  const order = (finish: () => unknown) =>
    outcomeOf(
      sendOnce({ subject: 'new order 8', title: '清洗' }, answers.done, () => {
        events.push('sent')
        return finish()
      }),
    )
  let show = () => {}
  // The follow-up hangs until `show` is called, so `outcomeOf` returns after its 300 ms with the
  // note still in place.
  await order(() => new Promise<void>((resolve) => (show = resolve)))
  expect(await order(() => null)).toBe('asked')
  show()
  await $sleep(5)
  expect(await order(() => Promise.reject(new LostWrite('no order id')))).toBe('sent')
  expect(await order(() => null)).toBe('asked')
})

it.each<[string, () => unknown]>([
  ['cannot be reached', () => new TypeError('Failed to fetch')],
  ['fails', () => refusalWith(500001)],
  ['refuses', () => refusalWith()],
])('stays in doubt if a later step %s', async (_, error) => {
  const fail = () => Promise.reject(error() as Error)
  // The write itself was carried out. Only errors of `send` can drop the note, so even a refusal
  // in `finish` keeps it.
  await outcomeOf(sendOnce({ subject: 'new order 8', title: '清洗' }, answers.done, fail))
  expect(await send('new order 8', 'done')).toBe('asked')
  await outcomeOf(
    payOnce(bill, (begin) => {
      begin()
      return fail()
    }),
  )
  expect(await pay('failed')).toBe('asked')
})

it('forgets a payment that failed before any money could be sent', async () => {
  const read = () => Promise.reject(new TypeError('Failed to fetch'))
  await expect(payOnce(bill, read)).rejects.toThrow('Failed to fetch')
  expect(await pay('failed')).toBe('sent')
})

it('remembers what was sent while the storage is full', async () => {
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  await pay('paid')
  await send('visitor 7', 'lost')
  await send('visitor 8', 'done')
  const asked = [await pay('failed'), await send('visitor 7', 'done'), await send('visitor 8', 'done')]
  // Restored before the first expectation, so that a failing one doesn't leave later tests with a
  // full storage.
  full.mockRestore()
  expect(asked).toEqual(['asked', 'asked', 'sent'])
  answer = '再付一次'
  expect([await pay('failed'), await pay('failed')]).toEqual(['asked, sent', 'sent'])
  answer = '仍要送出'
  expect(await send('visitor 7', 'done')).toBe('asked, sent')
})

it('notes the outcome of what was sent while the storage was full', async () => {
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  const lost = sendOnce({ subject: 'visitor 9', title: '訪客登記' }, () => {
    full.mockRestore()
    return answers.lost()
  })
  await expect(lost).rejects.toBeInstanceOf(LostWrite)
  expect(await interruptedRequests()).toEqual([]) // the person has been told
})

it.each(['beforeunload', 'pagehide'])('still tells of what a reload has cut off: %s', async (event) => {
  vi.useFakeTimers()
  dispatchEvent(new Event(event))
  await sendOnce({ subject: `visitor ${event}`, title: '訪客登記' }, answers.lost).catch(() => {})
  // After such an event the user may not have seen the error, so the request stays listed, unlike
  // the lost one in the test above.
  expect(await interruptedRequests()).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(5000)
})

it('forgets a failure also while a link leads out of the app', async () => {
  vi.useFakeTimers()
  dispatchEvent(new Event('beforeunload'))
  const payment = payOnce(bill, (begin) => {
    begin()
    return Promise.resolve('notStarted')
  })
  await vi.advanceTimersByTimeAsync(5000)
  await payment
  // `pay` needs real timers again, as the `$sleep` in `outcomeOf` would otherwise never end.
  vi.useFakeTimers({ toFake: ['Date'] })
  expect(await pay('failed')).toBe('sent')
})

it('notes nothing if the app ends during the last check', async () => {
  // The check never ends, so `noteSent` isn't reached; below, the payment never calls `begin`.
  await outcomeOf(sendOnce({ subject: 'meal', title: 'meal', check: answers.missing }, answers.done))
  await outcomeOf(payOnce(bill, answers.missing))
  expect(await interruptedRequests()).toEqual([])
})

it('knows what another tab has sent since', async () => {
  vi.resetModules()
  // A second copy of the module with a memory of its own, which shares the storage with the first.
  const otherTab = await import('./sendOnce')
  // This copy has now looked at its notes once, so it must look again to find what the other one
  // adds.
  expect(await pay('failed')).toBe('sent')
  await otherTab.payOnce(bill, () => Promise.resolve('paid'))
  expect(await pay('paid')).toBe('asked')
})
