import { ref, type Ref } from 'vue'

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
 * Like `ref`, but reset on sign-out, or by `onMemberGone` if it is to outlive an expired session. `initial` is cloned, so
 * the value may be changed in place.
 */
export function memberRef<T>(initial: T, onEnd = onSignOut) {
  const field = ref(structuredClone(initial)) as Ref<T>
  onEnd(() => (field.value = structuredClone(initial)))
  return field
}
