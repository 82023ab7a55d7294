import { getDeviceInfo } from '../deviceInfo'

export const streamAddress = import.meta.env.VITE_PUSH_STREAM
const retryTime = 10_000

/** What comes through the stream: the app's own pushes, and those of the push vendor. */
type Kind = 'message' | 'vendor'
const receivers = new Map<Kind, (json: string) => void>()
let stream: EventSource | undefined

function listen(address: string) {
  const opened = new EventSource(address)
  stream = opened
  for (const kind of ['message', 'vendor'] as const)
    opened.addEventListener(kind, ({ data }) => receivers.get(kind)?.(String(data)))
  opened.addEventListener('error', () => {
    // a lost connection comes back by itself, a refused one doesn't
    if (opened.readyState === EventSource.CLOSED) setTimeout(() => listen(address), retryTime)
  })
}

/** Where no phone brings pushes, an event stream does: one for all kinds, as browsers allow few connections. */
export async function receivePushes(kind: Kind, receive: (json: string) => void) {
  receivers.set(kind, receive)
  const { uuid } = await getDeviceInfo()
  if (streamAddress && !stream) listen(`${streamAddress}?id=${uuid}`)
  return uuid
}
