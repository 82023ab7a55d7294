export const $isObject = (value: unknown): value is object =>
  (typeof value === 'object' && value !== null) || typeof value === 'function'

/** A copy through JSON text: what JSON can't hold is lost. */
export const $cloneDeep = <T>(value: T): T => JSON.parse(JSON.stringify(value)) as T

export const $checkArrayValueInArray = <T>(a: T[], b: T[]) => a.some((value) => b.includes(value))

/** Every value stored under a key anywhere in nested lists and records, in visiting order. */
export function $findTargetValueInData(data: unknown, key: string): unknown[] {
  if (Array.isArray(data)) return data.flatMap((element) => $findTargetValueInData(element, key))
  if (!$isObject(data)) return []
  return Object.entries(data).flatMap(([name, value]: [string, unknown]) => {
    if ($isObject(value)) return $findTargetValueInData(value, key)
    return name === key ? [value] : []
  })
}

export const $sleep = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds))

/** A number in [0, 1) from the platform's cryptographic source. */
export const $mathRandom = () => (crypto.getRandomValues(new Uint32Array(1))[0] ?? 0) / 2 ** 32

/** A whole number from min up to, but not including, max. */
export const $getRandomInt = (min: number, max: number) => {
  const [low, high] = [Math.ceil(min), Math.floor(max)]
  return low + Math.floor($mathRandom() * (high - low))
}
