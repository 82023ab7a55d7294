import { LostWrite, type ApiResponse } from '@/backend/http'
import { alertAndWait } from '@/shell/dialogs/dialogs'
import { askToCheck } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'

/** Sends one request after the other, also after a failure. Resolves to the errors. */
export async function sendEach<Item>(items: Item[], send: (item: Item) => Promise<ApiResponse<unknown>>) {
  const errors: unknown[] = []
  async function sendAll() {
    for (const item of items) await send(item).catch((error: unknown) => errors.push(error))
  }
  await whileWaiting(sendAll())
  return errors
}

/** Says so if there are errors. Resolves to false if the session has ended meanwhile. */
export async function explainErrors(errors: unknown[], failure: string) {
  if (!errors.length) return true
  return errors.some((error) => error instanceof LostWrite) ? askToCheck() : alertAndWait(failure)
}
