const { TEST_TIME } = process.env
const NativeDate = Date
const { now } = Date

/** Also runs in pages, so it may use nothing from this file. */
export function moveDate(offset: number) {
  const { now } = Date
  const movedNow = () => now() + offset
  Date.now = movedNow
  globalThis.Date = new Proxy(Date, {
    construct: (target, values, caller) =>
      Reflect.construct(target, values.length ? values : [movedNow()], caller) as Date,
  })
}

/**
 * Lets `Date` begin at the local time that TEST_TIME names, such as 2027-02-28T23:50. Returns the offset from the
 * real time.
 */
export function startTestTime() {
  globalThis.Date = NativeDate
  Date.now = now
  const offset = TEST_TIME ? Date.parse(TEST_TIME) - now() : 0
  if (Number.isNaN(offset)) throw new Error(`TEST_TIME is no time: ${TEST_TIME}`)
  if (offset) moveDate(offset)
  return offset
}
