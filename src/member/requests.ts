import { onScopeDispose } from 'vue'
import { errorCode } from '@/backend/http'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'

/** What is said or shown once the request is over and nothing covers the screen any more. */
type Outcome = (() => unknown) | undefined
export type Request = () => Promise<Outcome>

/** Refusals that have words of their own, by their codes. */
export type Refusals = Record<number, () => unknown>

/**
 * The requests of one step, one at a time. Every other failure than the given ones shows the general words. Who has left
 * the page meanwhile hears nothing more.
 */
export function useRequests() {
  let hasLeft = false
  onScopeDispose(() => (hasLeft = true))

  const { run } = useAction(
    async (request: Request, refusals: Refusals) => {
      const show = await request().catch((failure: unknown) => {
        const explain = refusals[errorCode(failure) ?? 0]
        if (hasLeft) return
        if (!explain) throw failure
        void explain() // the next try doesn't wait until it is read
      })
      if (!hasLeft) await show?.()
    },
    { rest: 1000 },
  )
  return (request: Request, refusals: Refusals = {}) => run(request, refusals)
}

/** Keeps every touch away until the request is over. */
export const covered =
  (request: Request): Request =>
  () =>
    whileWaiting(request())
