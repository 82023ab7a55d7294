import type { HubConnection } from '@microsoft/signalr'
import { $sleep } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { succeeded } from '@/device/platform'
import { withTimeout } from '@/device/timeout'
import { dropChatAuth } from './chatAuth'
import { getChatAuthToken } from '../hosts'
import { memberId } from '../session/membership'
import { useAppStore } from '../store/appStore'
import type { ChatConnection } from '../store/messages'

const retries = 5
/** Delays before each reconnection attempt, in milliseconds. */
const pauses = [0, 2000, 10_000, 30_000]

async function buildHub() {
  const { HubConnectionBuilder, LogLevel } = await import('@microsoft/signalr')
  return new HubConnectionBuilder()
    .withUrl(`${EnvConfig.ChatAPI}ChatHub`, { accessTokenFactory: getChatAuthToken, timeout: 10_000 })
    .withAutomaticReconnect({
      nextRetryDelayInMilliseconds({ previousRetryCount }) {
        if (previousRetryCount > 0) dropChatAuth()
        return pauses[previousRetryCount] ?? null
      },
    })
    .configureLogging(LogLevel.Warning)
    .build()
}

/** The hub may have rejected the token, so after a failure the next attempt fetches a new one. */
const startOnce = (hub: HubConnection) =>
  hub.start().catch((failure: unknown) => {
    dropChatAuth()
    throw failure
  })

const start = (hub: HubConnection, signal: AbortSignal, left = retries): Promise<void> =>
  startOnce(hub).catch((failure: unknown) => {
    if (!left || signal.aborted) throw failure
    return start(hub, signal, left - 1)
  })

const startTimeout = 15_000

/** By itself, the SignalR client waits minutes for a hub that doesn't answer. */
const startInTime = (hub: HubConnection) =>
  withTimeout(
    startTimeout,
    (signal) =>
      new Promise<void>((resolve, reject) => {
        signal.addEventListener('abort', () => {
          reject(signal.reason as Error)
          void hub.stop()
        })
        start(hub, signal).then(resolve, reject)
      }),
  )

/** Wraps the SignalR client, which stops reconnecting after a while and reports our own `stop` as a lost connection. */
function connectionOf(hub: HubConnection): ChatConnection {
  const reconnected = new Set<() => void>()
  const closed = new Set<() => void>()
  const tell = (handlers: Set<() => void>) => handlers.forEach((handler) => handler())
  const adderTo = (handlers: Set<() => void>) => (handler: () => void) => {
    handlers.add(handler)
    return () => void handlers.delete(handler)
  }
  let isStopped = false
  /** Request counter: a newer request cancels those still pending. */
  let request = 0

  hub.onreconnected(() => tell(reconnected))
  hub.onclose(() => {
    if (!isStopped) tell(closed)
  })

  function stop() {
    isStopped = true
    request++
    return hub.stop()
  }

  async function reconnect() {
    if (connection.state === 'Connected') return
    const stopped = stop()
    const own = request
    await stopped
    for (const pause of pauses) {
      await $sleep(pause)
      if (request !== own) return
      if (await succeeded(startOnce(hub))) {
        isStopped = false
        return tell(reconnected)
      }
    }
    if (request === own) tell(closed)
  }

  const connection: ChatConnection = {
    get state() {
      return hub.state
    },
    get connectionId() {
      return hub.connectionId
    },
    on: (event, handler) => hub.on(event, handler),
    off: (event) => hub.off(event),
    onreconnected: adderTo(reconnected),
    onclose: adderTo(closed),
    reconnect,
    stop,
  }
  return connection
}

async function openConnection() {
  const owner = memberId()
  const hub = await buildHub()
  await startInTime(hub)
  const connection = connectionOf(hub)
  if (memberId() !== owner) {
    void connection.stop()
    throw new Error('The member has signed out')
  }
  const store = useAppStore()
  void store.chatConnection?.stop()
  store.chatConnection = connection
  return connection
}

let opening: Promise<ChatConnection> | null = null

/** Opens a connection to the chat hub and stores it, replacing the previous one. */
export const initChatConnection = () => (opening ??= openConnection().finally(() => (opening = null)))
