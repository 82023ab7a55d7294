import { endSent, noteSent, sentAbout, takeNotices } from '@/backend/cache/sent'
import { LostWrite, requireSuccess, type ApiResponse } from '@/backend/http'
import { t } from '@/i18n/messages'
import { alertAndWait, wantsToLeave } from './dialogs'

/** The user was asked, and doesn't send again what may have been carried out. `useAction` shows nothing then. */
export class NotSent extends Error {}

interface Subject {
  /** What it is about, as in "bill 1001": never an amount, a day or a page. */
  subject: string | string[]
  /** Names it to the user, should the app end before the answer comes. */
  title?: string
}

const noticeOf = ({ title = t('General.UnconfirmedTitle') }: Subject, alertText: string) => ({
  alertTitle: title,
  alertText,
})

const minute = 60_000
const day = 1440 * minute
/** Banks take days for a transfer. */
const longestBooking = 14 * day

async function ask(about: 'Pay' | 'Send') {
  const isWanted = await wantsToLeave({
    title: t(`General.${about}AgainTitle`),
    text: t(`General.${about}AgainText`),
    stay: t('General.Cancel'),
    leave: t(`General.${about}Again`),
  })
  if (!isWanted) throw new NotSent()
}

/**
 * Sends a write that would count twice, such as an order, a booking or a comment, and checks the answer. Asks first if
 * one about the same subject may have been carried out. If the host recognises a repeated request by its `key`, it gets
 * the same key again, and nobody is asked.
 */
export async function sendOnce<T>(
  { isRecognised = false, ...about }: Subject & { isRecognised?: boolean },
  send: (key: number) => Promise<ApiResponse<T>>,
) {
  const subjects = [about.subject].flat()
  const [earlier] = sentAbout(...subjects)
  if (earlier && !isRecognised) await ask('Send')
  const repeated = isRecognised ? earlier?.key : undefined
  const notice = noticeOf(about, t('General.UnconfirmedText'))
  const key = noteSent({ subjects, notice, until: Date.now() + day }, repeated)
  try {
    const data = requireSuccess(await send(key))
    endSent(key, { until: 0 })
    return data
  } catch (error) {
    // A host may refuse to repeat what it has done.
    endSent(key, error instanceof LostWrite || repeated ? {} : { until: 0 })
    throw error
  }
}

/** How long the host may not list what was paid, by the payment's outcome. 0 if certainly nothing was. */
const bookingTimes = {
  paid: longestBooking,
  unknown: longestBooking,
  leftAtBank: longestBooking,
  leftAtCashier: minute, // the card may just have been charged
  failed: 0,
  left: 0,
  cancelled: 0,
  abandoned: 0,
  notStarted: 0,
  notPayable: 0,
  unavailable: 0,
  noToken: 0,
  noCode: 0,
  signingIn: 0,
  signInDeclined: 0,
}
export type PaymentOutcome = keyof typeof bookingTimes

/**
 * Runs whatever takes money. Asks first if something may have been paid for the same subject that the host hasn't booked.
 * `booked` is what the host will list as paid in all: see `settleBooked`.
 */
export async function payOnce<Outcome extends PaymentOutcome>(
  { booked, ...about }: Subject & { booked?: number },
  pay: () => Promise<Outcome>,
) {
  const subjects = [about.subject].flat()
  if (sentAbout(...subjects).length) await ask('Pay')
  const notice = noticeOf(about, t('General.UnconfirmedPayment'))
  const key = noteSent({ subjects, notice, booked, until: Date.now() + longestBooking })
  try {
    const outcome = await pay()
    endSent(key, { isPaid: outcome === 'paid', until: Date.now() + bookingTimes[outcome] })
    return outcome
  } catch (error) {
    endSent(key, error instanceof LostWrite ? {} : { until: 0 })
    throw error
  }
}

/** Tells what was being sent when the app ended. */
export async function tellInterrupted() {
  for (const notice of takeNotices()) await alertAndWait(notice)
}
