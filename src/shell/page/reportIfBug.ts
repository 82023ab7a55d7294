import { recordCrashError } from '@/base/crashLog'

/** `fetch` and `import()` report a network failure as a TypeError, with a message that differs by browser. */
const networkMessage = /fetch|network|load failed|connection|module script/i

const isBug = (error: unknown): error is Error =>
  error instanceof TypeError
    ? !networkMessage.test(error.message)
    : [ReferenceError, RangeError, SyntaxError, URIError].some((type) => error instanceof type)

/** Sends a caught programming error to the crash log. Failed requests are expected and are not logged. */
export function reportIfBug(error: unknown) {
  if (isBug(error)) recordCrashError(String(error), error.stack, 'caught')
}
