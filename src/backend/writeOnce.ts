import { forgetSent, noteSent, sentAbout } from './cache/sent'
import { askHost, errorCode, isFromHost, lostIfFailed, LostWrite } from './http'
import { memberId } from './session/membership'

/** In place of a subject. Needed for whatever holds a password, a PIN, a code or a card number. */
export const notStored = Symbol('not stored')

type Subject<Values extends unknown[]> = typeof notStored | ((...values: Values) => string)

/** Another member's is another write. */
const sentByMember = (subject: string) => sentAbout([subject]).filter(({ sender }) => sender === memberId())

/** Like a `Set` of what may have been carried out, but known after a restart. */
const stored: Pick<Set<string>, 'has'> & Record<'add' | 'delete', (subject: string) => unknown> = {
  has: (subject) => sentByMember(subject).length > 0,
  add: (subject) => noteSent({ subjects: [subject] }),
  delete: (subject) => sentByMember(subject).forEach(({ key }) => forgetSent(key)),
}

/**
 * For a write that mustn't be carried out twice, and whose result can be read. After a lost response, or if the host fails,
 * `find` looks for it: at once, and if it finds none, again before the same is sent once more, also after a restart. `find` resolves to
 * false if the write wasn't carried out, and rejects if it can't tell. It compares what is stored with `values`.
 *
 * What the host accepts only once, such as a gift, has the code of its refusal in place of `find`: it is sent again, and that
 * code means that the first one was carried out. The result is undefined then.
 *
 * The `subject` names all that the user can change, as in "comment 7 Hello": with another one it is another write, and is
 * sent. With `notStored`, the page remembers the `values` themselves, and forgets them as it closes.
 */
export function writeOnce<Values extends unknown[], Result, Found>(
  subject: Subject<Values>,
  write: (...values: Values) => Promise<Result>,
  find: (...values: Values) => Promise<Found | false>,
): (...values: Values) => Promise<Result | Found>
export function writeOnce<Values extends unknown[], Result>(
  subject: Subject<Values>,
  write: (...values: Values) => Promise<Result>,
  usedCode: number,
): (...values: Values) => Promise<Result | undefined>
export function writeOnce<Values extends unknown[]>(
  subject: Subject<Values>,
  write: (...values: Values) => Promise<unknown>,
  lookUp: number | ((...values: Values) => Promise<unknown>),
) {
  const open = subject === notStored ? new Set<string>() : stored

  const sendAgain = (...values: Values) =>
    write(...values).catch((failure: unknown) => {
      if (errorCode(failure) !== lookUp) throw failure
      return undefined
    })
  const find = typeof lookUp === 'number' ? sendAgain : lookUp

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
    const earlier = open.has(sent) && (await findEarlier(values))
    if (earlier !== false) {
      open.delete(sent)
      return earlier
    }
    open.add(sent)
    try {
      const result = await write(...values)
      open.delete(sent)
      return result
    } catch (error) {
      const lost = lostIfFailed(error)
      if (!(lost instanceof LostWrite)) {
        open.delete(sent)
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
      open.delete(sent)
      return found
    }
  }
}

/**
 * For what somebody at home may have done already, such as cancelling a booking. The host refuses to do it again, or fails
 * after it has done it, but if `isDone` finds it done, the write counts as successful, and resolves to undefined.
 */
export const unlessDone = <T>(write: Promise<T>, isDone: () => Promise<boolean>) =>
  write.catch(async (failure: unknown) => {
    if (!isFromHost(failure)) throw failure
    const found = await isDone().catch(() => undefined)
    if (!found) throw found === undefined ? lostIfFailed(failure) : failure
    return undefined
  })
