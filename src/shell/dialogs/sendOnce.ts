import { $isObject, $sleep } from '@/base/data'
import { formatDate, shortDate, startOfDay } from '@/base/dates'
import {
  forgetSent,
  keepSent,
  newKey,
  noteSent,
  openPayments,
  sentAbout,
  settlePayments,
  untilEnded,
  type PageLink,
  type PaymentWay,
} from '@/backend/cache/sent'
import { errorCode, lostIfFailed, LostWrite, type ApiResponse } from '@/backend/http'
import { memberId } from '@/backend/session/membership'
import { t } from '@/i18n/messages'
import { $alert, chooseAnswer } from './dialogs'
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
}

/** The last question before something may be done twice. Resolves to the answer, unless that is "cancel". */
async function ask(question: { title: string; text: string; answers: string[] }) {
  await $sleep(0) // or a spinner that the caller shows would cover the question
  const answer = await chooseAnswer({ ...question, answers: [...question.answers, t('General.Cancel')] })
  if (!answer || answer === t('General.Cancel')) throw new NotSent()
  return answer
}

interface Write extends Subject {
  /** The last check and question before it is sent, such as `stillAgreed`. If the app ends during it, nothing was sent. */
  check?: () => Promise<unknown>
  /** The host recognises a repeated request by the `key`. It gets the same one again then, and nobody is asked. */
  isRecognised?: boolean
  /** The code with which this host says that it has done nothing, although others leave that open by it. */
  refusal?: number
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
  { subject, title, interruptedText = t('General.InterruptedText'), page, check, isRecognised, refusal }: Write,
  send: (key: number) => Promise<unknown>,
  finish: (answer: never) => unknown = (data) => data,
) {
  const subjects = [subject].flat()
  const doubts = sentAbout(subjects)
  if (doubts.length && !isRecognised)
    await ask({
      title: t('General.SendAgainTitle'),
      text: t('General.SendAgainText'),
      answers: [t('General.SendAgain')],
    })
  if (check) await check()
  // Another member's comment of the same text is another comment.
  const repeated = isRecognised ? doubts.find(({ sender }) => sender === memberId())?.key : undefined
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
  try {
    const result = await untilEnded(key, run)
    if (!isRecognised) doubts.forEach((doubt) => forgetSent(doubt.key)) // the user knows of them
    forgetSent(key)
    return result
  } catch (error) {
    keepSent(key)
    throw error
  }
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
 * For a payment outside the app, such as by a barcode: asks about each that may be on its way. Resolves to those in spite of
 * which the user pays again.
 */
export async function askBeforePaying({ subject, booked = 0 }: Pick<Payment, 'subject' | 'booked'>) {
  const subjects = [subject].flat()
  settlePayments(subjects, booked)
  const doubts = openPayments(subjects)
  for (const [place, { key, way, sentAt, isPaid }] of doubts.entries()) {
    const answer = await ask({
      title: t('General.PayAgainTitle'),
      text: t(`General.PayAgainText.${way}`, { time: timeText(sentAt) }),
      answers: isPaid ? [t('General.PayAgain')] : [t('General.PayAgain'), t('General.NotPaid')],
    })
    if (answer === t('General.PayAgain')) return doubts.slice(place)
    forgetSent(key)
  }
  return []
}

/** After these, money may be on its way. "leftAtBank": the user went on there, and could pay any part. */
const openOutcomes = ['paid', 'unknown', 'leftAtBank']

/**
 * Runs whatever takes money, and resolves to its outcome. Asks first if something may have been paid already. `pay` calls
 * `begin` right before money can move, after its own last questions, such as `stillAgreed`: until then, nothing is in doubt.
 */
export async function payOnce<Outcome extends string>(payment: Payment, pay: (begin: () => void) => Promise<Outcome>) {
  const doubts = await askBeforePaying(payment)
  const { subject, title, page, isShared, way, amount, booked = 0 } = payment
  const sender = memberId()
  const notice = { title, text: t('General.UnconfirmedPayment'), page, isShared }
  const sent = { subjects: [subject].flat(), sender, way, notice, bookedAfter: amount && booked + amount }
  const key = newKey()
  const begin = () => void noteSent(sent, key)
  try {
    const outcome = await untilEnded(key, () => pay(begin))
    if (openOutcomes.includes(outcome)) {
      begin()
      keepSent(key, outcome === 'leftAtBank' ? { bookedAfter: booked + 1 } : { isPaid: outcome === 'paid' })
    } else forgetSent(key)
    if (outcome === 'paid') doubts.forEach((doubt) => forgetSent(doubt.key)) // the user knows of them
    // The session has ended, and has closed the bank's page and the one that would tell.
    if (outcome === 'leftAtBank' && memberId() !== sender) $alert({ alertTitle: title, alertText: notice.text })
    return outcome
  } catch (error) {
    if (error instanceof NotSent) forgetSent(key)
    else keepSent(key)
    throw error
  }
}
