import { getDeviceInfo } from '../deviceInfo'

export const streamAddress = import.meta.env.VITE_PUSH_STREAM
const retryTime = 10_000

/** Event types of the stream: the app's own pushes, and the push vendor's. */
type Kind = 'message' | 'vendor'
const receivers = new Map<Kind, (json: string) => void>()
let stream: EventSource | undefined

function listen(address: string) {
  const opened = new EventSource(address)
  stream = opened
  for (const kind of ['message', 'vendor'] as const)
    opened.addEventListener(kind, ({ data }) => receivers.get(kind)?.(String(data)))
  opened.addEventListener('error', () => {
    // EventSource reconnects after a network error, but not after an HTTP error
    if (opened.readyState === EventSource.CLOSED) setTimeout(() => listen(address), retryTime)
  })
}

/** Browsers get pushes by server-sent events. All kinds share one stream, as browsers limit connections per host. */
export async function receivePushes(kind: Kind, receive: (json: string) => void) {
  receivers.set(kind, receive)
  const { uuid } = await getDeviceInfo()
  if (streamAddress && !stream) listen(`${streamAddress}?id=${uuid}`)
  return uuid
}
