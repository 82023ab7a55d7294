import { reactive, ref, shallowRef, type Ref, type ShallowRef } from 'vue'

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

const endings: (() => void)[] = []

/** Like `state`, but reset to its initial value when the member's session ends. */
export function memberState<T>(initial: T): State<Ref<T>, T> {
  const [field, set] = state(initial)
  endings.push(() => set(initial))
  return [field, set]
}

/** Resets all member data, so that the next member sees none of it. */
export const clearMemberState = () => endings.forEach((end) => end())

/** Defines a store: a singleton that is created on first use. */
export function shared<T extends object>(create: () => T) {
  const make = () => reactive(create())
  let store: ReturnType<typeof make> | undefined
  return () => (store ??= make())
}
