import { forgetSent, noteSent, sentAbout } from './cache/sent'
import { askHost, errorCode, isFromHost, lostIfFailed, LostWrite } from './http'
import { memberId } from './session/membership'

/** In place of a subject. Needed for whatever holds a password, a PIN, a code or a card number. */
export const notStored = Symbol('not stored')

/** What may have been carried out, among the writes of one kind. */
interface Doubts {
  has: (subject: string) => boolean
  /** Called before it is sent. */
  add: (subject: string) => void
  delete: (subject: string) => void
}

const storedDoubts: Doubts = {
  has: (subject) => sentAbout([subject]).length > 0,
  add(subject) {
    if (!sentAbout([subject]).length) noteSent({ subjects: [subject] })
  },
  delete: (subject) => sentAbout([subject]).forEach(({ key }) => forgetSent(key)),
}

/**
 * For a write that mustn't be carried out twice, and whose result can be read. After a lost response, or if the host fails,
 * `find` looks for it: at once, and if it finds none, again before the same is sent once more, also after a restart. `find` resolves to
 * false if the write wasn't carried out, and rejects if it can't tell. It compares what is stored with `values`.
 *
 * The `subject` names all that the user can change, as in "comment 7 Hello": with another one it is another write, and is
 * sent. With `notStored`, the page remembers the `values` themselves, and forgets them as it closes.
 */
export function writeOnce<Values extends unknown[], Result, Found>(
  subject: typeof notStored | ((...values: Values) => string),
  write: (...values: Values) => Promise<Result>,
  find: (...values: Values) => Promise<Found | false>,
) {
  const doubts = subject === notStored ? new Set<string>() : storedDoubts

  const findEarlier = (values: Values) =>
    askHost(find(...values), {
      yes: (found) => found,
      no: () => false as const, // or a host that never shows the result would block the write for good
      unknown(cause) {
        throw new LostWrite('The earlier write is still unsettled', { cause })
      },
    })

  return async (...values: Values) => {
    const sent = subject === notStored ? JSON.stringify(values) : subject(...values)
    const earlier = doubts.has(sent) && (await findEarlier(values))
    if (earlier !== false) {
      doubts.delete(sent)
      return earlier
    }
    doubts.add(sent)
    try {
      const result = await write(...values)
      doubts.delete(sent)
      return result
    } catch (error) {
      const lost = lostIfFailed(error)
      if (!(lost instanceof LostWrite)) {
        doubts.delete(sent)
        throw error
      }
      const found = await find(...values).catch(() => {
        throw lost
      })
      // It stays in doubt, since it may still be carried out.
      if (found === false) {
        if (lost !== error) throw error // the host's own words
        throw lost.isUnderWay ? lost : new Error('The write was not carried out', { cause: lost })
      }
      doubts.delete(sent)
      return found
    }
  }
}

/**
 * For what somebody at home may have done already, such as cancelling a booking. The host refuses to do it again, or fails
 * after it has done it, but if `isDone` finds it done, the write counts as successful.
 */
export const unlessDone = (write: Promise<unknown>, isDone: () => Promise<boolean>) =>
  write.catch(async (failure: unknown) => {
    if (!isFromHost(failure)) throw failure
    const found = await isDone().catch(() => undefined)
    if (!found) throw found === undefined ? lostIfFailed(failure) : failure
  })

/**
 * For a write that the host accepts only once, such as one that uses up its own token. After a lost response it is sent
 * again: a refusal with the code `usedCode` then means that the first one was carried out, and the result is undefined.
 */
export const sendSingleUse = <Values extends unknown[], Result>(
  subject: typeof notStored | ((...values: Values) => string),
  write: (...values: Values) => Promise<Result>,
  usedCode = 401000,
) =>
  writeOnce(
    // Another member hasn't used it.
    subject === notStored ? subject : (...values: Values) => `${subject(...values)} by ${memberId()}`,
    write,
    (...values) =>
      write(...values).catch((failure: unknown) => {
        if (errorCode(failure) !== usedCode) throw failure
        return undefined
      }),
  )
