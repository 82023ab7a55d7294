import { requireSuccess, type ApiResponse } from '@/backend/http'
import { succeeded } from '@/device/platform'

export const isAccepted = (request: Promise<ApiResponse<unknown>>) => succeeded(request.then(requireSuccess))

/** Sends one request after the other, also after a failure. Resolves to whether all were accepted. */
export async function sendEach<Item>(items: Item[], send: (item: Item) => Promise<ApiResponse<unknown>>) {
  const results = []
  for (const item of items) results.push(await isAccepted(send(item)))
  return results.every(Boolean)
}
