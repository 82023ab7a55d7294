import { $isObject, $sleep } from '@/base/data'
import { formatDate, shortDate, startOfDay } from '@/base/dates'
import {
  forgetSent,
  keepPaid,
  keepSent,
  newKey,
  noteSent,
  sentAbout,
  settlePayments,
  untilEnded,
  type PageLink,
  type PaymentWay,
  type Sent,
} from '@/backend/cache/sent'
import { errorCode, lostIfFailed, LostWrite, type ApiResponse } from '@/backend/http'
import { memberId } from '@/backend/session/membership'
import { t } from '@/i18n/messages'
import { reportIfBug } from '../page/reportIfBug'
import { $alert, wantsToLeave } from './dialogs'
import { alarmClosed, settledBelowAlarm } from '../router/frontView'
import { reloadToCheck } from './lostResponse'
import { NotSent } from './outcomes'
import { whileWaiting } from './whileWaiting'

interface Subject {
  /** What it is about, as in "bill 1 1001": never an amount, a day, a member or a page. */
  subject: string | string[]
  /** Names it to the user, should the app end before the answer comes. */
  title: string
  /** Replaces the general sentence then, such as where a door may stand open. */
  interruptedText?: string
  /** Offered then, to see what became of it: `linkTo('facilityRecord', { comId })`. */
  page?: PageLink
}

/** Asks before something may be done twice. Whoever goes on has answered for good: what was sent `earlier` is forgotten. */
async function ask(earlier: Sent[], question: Record<'title' | 'text' | 'goOn', string>) {
  await $sleep(0) // or a spinner that the caller shows would cover the question
  const { title, text, goOn } = question
  if (!(await wantsToLeave({ title, text, stay: t('General.Cancel'), leave: goOn }))) throw new NotSent()
  for (const { key } of earlier) forgetSent(key)
}

interface Write extends Subject {
  /** The last check and question before it is sent, such as `stillAgreed`. If the app ends during it, nothing was sent. */
  check?: () => Promise<unknown>
  /** Shows the spinner while it is being sent. */
  spinner?: boolean
  /** The host recognises a repeated request by the `key`. It gets the same one again then, and nobody is asked. */
  isRecognised?: boolean
  /** The code with which this host says that it has done nothing, although others leave that open by it. */
  refusal?: number
}

const isResponse = (answer: unknown): answer is ApiResponse<unknown> => $isObject(answer) && 'isWrite' in answer

/**
 * Sends a write that would count twice, such as an order, a booking or a comment, and checks the response. Asks first if
 * one about the same subject may have been carried out. `finish` gets the response's `Data`, and does what else must have
 * happened before the app forgets the request, such as noting what must be told. If it fails, the request stays in doubt.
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
  {
    subject,
    title,
    interruptedText = t('General.InterruptedText'),
    page,
    check,
    spinner,
    isRecognised,
    refusal,
  }: Write,
  send: (key: number) => Promise<unknown>,
  finish: (answer: never) => unknown = (data) => data,
) {
  const subjects = [subject].flat()
  // Another member's comment of the same text is another comment.
  const earlier = sentAbout(subjects).filter(({ sender }) => sender === memberId())
  const last = earlier.at(-1)
  if (last && !isRecognised)
    await ask(earlier, {
      title: t('General.SendAgainTitle'),
      text: t('General.SendAgainText', { time: timeText(last.sentAt) }),
      goOn: t('General.SendAgain'),
    })
  if (check) await check()
  const repeated = isRecognised ? earlier[0]?.key : undefined
  const notice = { title, text: interruptedText, page }
  const key = noteSent({ subjects, notice }, repeated)

  async function run() {
    const answer = await send(key)
      .then((response) => (isResponse(response) ? response.Data : response))
      .catch((error: unknown) => {
        const failure = refusal && errorCode(error) === refusal ? error : lostIfFailed(error)
        // A host may also refuse to repeat what it has done.
        if (!(failure instanceof LostWrite) && !repeated) forgetSent(key)
        throw failure
      })
    return finish(answer as never)
  }
  const sent = untilEnded(key, run).then(
    (result) => {
      forgetSent(key)
      return result
    },
    (error: unknown) => {
      keepSent(key)
      throw error
    },
  )
  return spinner ? whileWaiting(sent) : settledBelowAlarm(sent)
}

export interface Payment extends Subject {
  /** How long the money can be on its way depends on it. */
  way: PaymentWay
  /** It belongs to the household: whoever starts the app next is told of a payment that was cut off. */
  isShared?: boolean
  /** What is due, and what the host lists as paid so far. Without them, only time ends the question. */
  amount?: number
  booked?: number
}

/** "今天 14:05" */
function timeText(time: number) {
  const day = time < startOfDay(Date.now()) ? shortDate(time) : t('General.Today')
  return `${day} ${formatDate(time, 'HH:mm')}`
}

/**
 * Asks if an earlier payment may be on its way. `payOnce` does so, too: call this for a payment outside the app, such as by a
 * barcode, and before other questions about a payment.
 */
export async function askBeforePaying({ subject, booked = 0 }: Pick<Payment, 'subject' | 'booked'>) {
  const subjects = [subject].flat()
  settlePayments(subjects, booked)
  const earlier = sentAbout(subjects)
  const payment = earlier.find(({ isPaid }) => isPaid) ?? earlier.at(-1)
  if (!payment) return
  const { way = 'transfer', sentAt, isPaid } = payment
  await ask(earlier, {
    title: t(isPaid ? 'General.PaidTitle' : 'General.PayAgainTitle'),
    text: t(`General.PayAgainText.${way}`, { time: timeText(sentAt) }),
    goOn: t(isPaid ? 'General.PayAgain' : 'General.NotPaid'),
  })
}

/** After these, money may be on its way. "leftAtBank": the user went on there, and could pay any part. */
const openOutcomes = ['paid', 'unknown', 'leftAtBank']

/**
 * Runs whatever takes money, and resolves to its outcome. Asks first if something may have been paid already. `payment` is
 * what is due after the last question, `stillAgreed`. `pay` calls `begin` right before money can move: until then, nothing is
 * in doubt. A failure after that is "unknown", and the user has been told so.
 */
export async function payOnce<Outcome extends string>(
  payment: Payment,
  pay: (begin: () => void) => Promise<Outcome>,
): Promise<Outcome | 'unknown'> {
  await askBeforePaying(payment)
  const { subject, title, interruptedText = t('General.UnconfirmedPayment'), page, isShared } = payment
  const { way, amount, booked = 0 } = payment
  const sender = memberId()
  const notice = { title, text: interruptedText, page, isShared }
  const sent = { subjects: [subject].flat(), sender, way, amount, notice, bookedAfter: amount && booked + amount }
  const key = newKey()
  let hasBegun = false as boolean
  function begin() {
    hasBegun = true
    noteSent(sent, key)
  }
  const outcome = await untilEnded(key, () => pay(begin)).catch((error: unknown) => {
    if (!hasBegun) throw error
    reportIfBug(error)
    return 'unknown' as const
  })
  const isOpen = openOutcomes.includes(outcome)
  if (isOpen) begin()
  if (outcome === 'paid') keepPaid(key, amount !== undefined)
  else if (isOpen) keepSent(key, outcome === 'leftAtBank' ? { bookedAfter: booked + 1 } : {})
  else forgetSent(key)
  await alarmClosed() // what follows would cover it
  if (!isOpen) return outcome
  // With the session, the page has ended that would tell.
  if (sender !== null && memberId() === null)
    $alert({ alertTitle: title, alertText: outcome === 'paid' ? t('General.PaidTitle') : interruptedText })
  else if (outcome === 'unknown') await reloadToCheck(interruptedText)
  return outcome
}
