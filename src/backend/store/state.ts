import { effectScope, reactive, ref, shallowRef, type Ref, type ShallowRef } from 'vue'

type State<R extends Ref, T> = [value: R, set: (value: T) => void]

/** A store field and its setter. */
export function state<T>(initial: T): State<Ref<T>, T> {
  const field = ref(initial) as Ref<T>
  return [field, (value) => (field.value = value)]
}

/** Like `state`, but shallow: for connections and other objects that must not be made deeply reactive. */
export function handle<T>(initial: T): State<ShallowRef<T>, T> {
  const field = shallowRef(initial)
  return [field, (value) => (field.value = value)]
}

function handlerList() {
  const handlers: (() => void)[] = []
  function runAll() {
    for (const handler of handlers) {
      try {
        handler()
      } catch (error) {
        reportError(error)
      }
    }
  }
  return [(handler: () => void) => void handlers.push(handler), runAll] as const
}

/**
 * `onSignOut` registers what a store or module must reset when the member's session ends, by sign-out or by expiry.
 * `clearMemberState` runs these handlers, so that the next member sees none of the former one's data.
 */
export const [onSignOut, clearMemberState] = handlerList()

/**
 * `onMemberGone` registers how to drop what outlives an expired session, such as what is being typed. `clearBelongings`
 * runs these handlers when the member signs out, or when another one signs in.
 */
export const [onMemberGone, clearBelongings] = handlerList()

/**
 * Like `state`, but reset on sign-out, or by `onMemberGone` if it is to outlive an expired session. `initial` is cloned, so
 * the value may be changed in place.
 */
export function memberState<T>(initial: T, onEnd = onSignOut): State<Ref<T>, T> {
  const [field, set] = state(structuredClone(initial))
  onEnd(() => set(structuredClone(initial)))
  return [field, set]
}

/** Gives an object field a setter that merges a partial update: `merging(memberState({ … }))`. */
export const merging = <T extends object>([field, set]: State<Ref<T>, T>): State<Ref<T>, Partial<T>> => [
  field,
  (change) => set({ ...field.value, ...change }),
]

/** Defines a store: a singleton that is created on first use. Its watchers outlive the page that uses it first. */
export function shared<T extends object>(create: () => T) {
  const make = () => reactive(effectScope(true).run(create) as T)
  let store: ReturnType<typeof make> | undefined
  return () => (store ??= make())
}
