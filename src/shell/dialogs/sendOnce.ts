import { $isObject, $sleep } from '@/base/data'
import {
  day,
  forgetSent,
  hour,
  keepSent,
  longestBooking,
  noteSent,
  sentAbout,
  unbookedPayments,
  untilEnded,
  type PageLink,
} from '@/backend/cache/sent'
import { lostIfFailed, LostWrite, type ApiResponse } from '@/backend/http'
import { memberId } from '@/backend/session/membership'
import { t } from '@/i18n/messages'
import { wantsToLeave } from './dialogs'
import { NotSent } from './outcomes'

interface Subject {
  /** What it is about, as in "bill 1 1001": never an amount, a day, a member or a page. */
  subject: string | string[]
  /** Names it to the user, should the app end before the answer comes. */
  title: string
  /** Replaces the general sentence then, such as where a door may stand open. */
  interruptedText?: string
  /** Offered then, to see what became of it: `linkTo('facilityRecord', { comId })`. */
  page?: PageLink
  /** The last check and question before it is sent, such as `stillAgreed`. If the app ends during it, nothing was sent. */
  check?: () => Promise<unknown>
}

async function ask(about: 'Pay' | 'Send') {
  await $sleep(0) // or a spinner that the caller shows would cover the question
  const isWanted = await wantsToLeave({
    title: t(`General.${about}AgainTitle`),
    text: t(`General.${about}AgainText`),
    stay: t('General.Cancel'),
    leave: t(`General.${about}Again`),
  })
  if (!isWanted) throw new NotSent()
}

interface Write extends Subject {
  /** The host recognises a repeated request by the `key`. It gets the same one again then, and nobody is asked. */
  isRecognised?: boolean
}

const isResponse = (answer: unknown): answer is ApiResponse<unknown> => $isObject(answer) && 'isWrite' in answer

/**
 * Sends a write that would count twice, such as an order, a booking or a comment, and checks the response. Asks first if
 * one about the same subject may have been carried out. `finish` gets the response's `Data`, and does what else must have
 * happened before the app forgets the request, such as showing a new order. If it fails, the request stays in doubt.
 */
export function sendOnce<T, Result = T | null>(
  write: Write,
  send: (key: number) => Promise<ApiResponse<T>>,
  finish?: (data: T | null) => Result,
): Promise<Awaited<Result>>
/** For several requests at once: `send` resolves only if the write was carried out. */
export function sendOnce<Answer, Result>(
  write: Write,
  send: (key: number) => Promise<Answer>,
  finish: (answer: Answer) => Result,
): Promise<Awaited<Result>>
export async function sendOnce(
  { subject, title, interruptedText = t('General.InterruptedText'), page, check, isRecognised }: Write,
  send: (key: number) => Promise<unknown>,
  finish: (answer: never) => unknown = (data) => data,
) {
  const subjects = [subject].flat()
  const doubts = sentAbout(subjects)
  if (doubts.length && !isRecognised) await ask('Send')
  if (check) await check()
  // Another member's comment of the same text is another comment.
  const repeated = isRecognised ? doubts.find(({ sender }) => sender === memberId())?.key : undefined
  const notice = { title, text: interruptedText, page }
  const key = noteSent({ subjects, notice, until: Date.now() + day }, repeated)

  async function run() {
    const answer = await send(key)
      .then((response) => (isResponse(response) ? response.Data : response))
      .catch((error: unknown) => {
        const failure = lostIfFailed(error)
        // A host may also refuse to repeat what it has done.
        if (!(failure instanceof LostWrite) && !repeated) forgetSent(key)
        throw failure
      })
    return finish(answer as never)
  }
  try {
    const result = await untilEnded(key, run)
    forgetSent(key)
    return result
  } catch (error) {
    keepSent(key)
    throw error
  }
}

/** How long the host may not list what was paid, by the payment's outcome. 0 if certainly nothing was. */
const bookingTimes = {
  paid: longestBooking,
  unknown: longestBooking,
  leftAtTransfer: longestBooking,
  // The card may just have been charged, which is booked within minutes.
  leftAtBank: hour,
  leftAtCashier: hour,
  notReopened: hour,
  failed: 0,
  left: 0,
  cancelled: 0,
  abandoned: 0,
  stopped: 0,
  notStarted: 0,
  notPayable: 0,
  unavailable: 0,
  noToken: 0,
  noCode: 0,
  signingIn: 0,
  signInDeclined: 0,
}
export type PaymentOutcome = keyof typeof bookingTimes

export interface Payment extends Subject {
  /** It belongs to the household: whoever starts the app next is told of a payment that was cut off. */
  isShared?: boolean
  /** What is due, and what the host lists as paid so far. Without them, only time ends the question. */
  amount?: number
  booked?: number
}

/** For a payment outside the app, such as by a barcode: asks if something may have been paid that isn't booked yet. */
export async function askBeforePaying({ subject, booked }: Payment) {
  if (unbookedPayments([subject].flat(), booked).length) await ask('Pay')
}

/** Runs whatever takes money, and resolves to its outcome. Asks first if something may have been paid already. */
export async function payOnce<Outcome extends PaymentOutcome>(payment: Payment, pay: () => Promise<Outcome>) {
  await askBeforePaying(payment)
  if (payment.check) await payment.check()
  const { subject, title, page, isShared, amount, booked } = payment
  const key = noteSent({
    subjects: [subject].flat(),
    notice: { title, text: t('General.UnconfirmedPayment'), page, isShared },
    bookedAfter: amount === undefined || booked === undefined ? undefined : booked + amount,
    until: Date.now() + longestBooking,
  })
  try {
    const outcome = await untilEnded(key, pay)
    const time = bookingTimes[outcome]
    if (time) keepSent(key, { isPaid: outcome === 'paid', until: Date.now() + time })
    else forgetSent(key)
    return outcome
  } catch (error) {
    if (error instanceof NotSent) forgetSent(key)
    else keepSent(key)
    throw error
  }
}
