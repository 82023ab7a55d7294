import { reactive, ref, shallowRef, type Ref, type ShallowRef } from 'vue'

type State<R extends Ref, T> = [value: R, set: (value: T) => void]

/** A field of the store and the operation that replaces it. */
export function state<T>(initial: T): State<Ref<T>, T> {
  const field = ref(initial) as Ref<T>
  return [field, (value) => (field.value = value)]
}

/** The same for connections and other foreign objects, which must not be made reactive inside. */
export function handle<T>(initial: T): State<ShallowRef<T>, T> {
  const field = shallowRef(initial)
  return [field, (value) => (field.value = value)]
}

const endings: (() => void)[] = []

/** A field about the member who is signed in; it is empty again once they have gone. */
export function memberState<T>(initial: T): State<Ref<T>, T> {
  const [field, set] = state(initial)
  endings.push(() => set(initial))
  return [field, set]
}

/** Nothing of a member may reach the next one. */
export const clearMemberState = () => endings.forEach((end) => end())

/** A store: made when it is first asked for, and the same one for everybody from then on. */
export function shared<T extends object>(create: () => T) {
  const make = () => reactive(create())
  let store: ReturnType<typeof make> | undefined
  return () => (store ??= make())
}
