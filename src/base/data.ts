export const $isObject = (value: unknown): value is object =>
  (typeof value === 'object' && value !== null) || typeof value === 'function'

export const isPlainObject = (value: unknown): value is object => $isObject(value) && !Array.isArray(value)

const isRecordOrList = (value: unknown): value is Record<string, unknown> =>
  ['[object Object]', '[object Array]'].includes(Object.prototype.toString.call(value))

/** Compares answers of servers by their content. Anything that they can't hold, such as a Map, only equals itself. */
export function isSameContent(a: unknown, b: unknown): boolean {
  if (!isRecordOrList(a) || !isRecordOrList(b)) return Object.is(a, b)
  const keys = Object.keys(a)
  return keys.length === Object.keys(b).length && keys.every((key) => key in b && isSameContent(a[key], b[key]))
}

/** Deep copy via JSON: values that JSON can't represent are dropped. */
export const $cloneDeep = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

/** A list as servers send it: it may be null or missing, and may have null entries. */
export type SentList<T> = readonly (T | null)[] | null | undefined

/** Reads a server's list: null is an empty list, and null entries are dropped. Throws for anything but a list. */
export function listOf<T>(list: SentList<T>): T[] {
  if (!Array.isArray(list ?? [])) throw new Error('Expected a list')
  return (list ?? []).filter((entry) => entry !== null)
}

/** The records of a list whose faults must not spread: other entries are dropped, and anything else is empty. */
export const recordsOf = <T extends object>(list: SentList<T>) =>
  (Array.isArray(list) ? list.filter(isPlainObject) : []) as T[]

/** Joins the texts that are there: servers also leave out names that the types promise. */
export const joinTexts = (texts: (string | number | null | undefined)[], separator = ' ') =>
  texts.filter((text) => (text ?? '') !== '').join(separator)

/** Hosts send some amounts as text, which "+" would join. And 0.1 + 0.2 is 0.30000000000000004. */
export const sum = (amounts: readonly (number | string | null | undefined)[]) =>
  Math.round(amounts.reduce<number>((total, amount) => total + (Number(amount) || 0), 0) * 1e6) / 1e6

export const $checkArrayValueInArray = <T>(a: T[], b: T[]) => a.some((value) => b.includes(value))

/** Collects every value of `key` in nested arrays and objects, in traversal order. */
export function $findTargetValueInData(data: unknown, key: string): unknown[] {
  if (Array.isArray(data)) return data.flatMap((element) => $findTargetValueInData(element, key))
  if (!$isObject(data)) return []
  return Object.entries(data).flatMap(([name, value]: [string, unknown]) => {
    if ($isObject(value)) return $findTargetValueInData(value, key)
    return name === key ? [value] : []
  })
}

export const $sleep = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds))

/** A cryptographically random number in [0, 1). */
export const $mathRandom = () => (crypto.getRandomValues(new Uint32Array(1))[0] ?? 0) / 2 ** 32

/** A random integer from `min` (inclusive) to `max` (exclusive). */
export const $getRandomInt = (min: number, max: number) => {
  const [low, high] = [Math.ceil(min), Math.floor(max)]
  return low + Math.floor($mathRandom() * (high - low))
}
