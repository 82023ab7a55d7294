/*
 * Keeps a caller informed of the current maintenance messages, by requests while there are none
 * and through a socket once there are some. An answer to a request replaces the whole list,
 * whereas a frame from the socket changes a single topic in it. Both ways share the list, the
 * timer, the pause and the end mark, which belong to one call, so two checks don't disturb each
 * other.
 */
import { logCrashMessage } from '@/base/crashLog'
import { listOf } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { parseRecord } from '@/base/storage'
import { getProviderMessage, type MaintenanceMessage } from '../endpoints/maintenance'

const pollTime = 600_000
const beatTime = 30_000
const firstPause = 5000

/** Sent whenever a message is published, changed or withdrawn (an empty title). */
interface Frame {
  Topic?: string
  Title?: string
  Message?: string
  StartAtUtc?: string
  EndAtUtc?: string
}

function update(messages: MaintenanceMessage[], { Topic = '', Title, Message = '', StartAtUtc, EndAtUtc }: Frame) {
  if (!Title) return messages.filter(({ topic }) => topic !== Topic)
  const message = { topic: Topic, title: Title, message: Message, startAtUtc: StartAtUtc, endAtUtc: EndAtUtc }
  const isKnown = messages.some(({ topic }) => topic === Topic)
  // The order is kept: with System and Bills known, a frame for System changes the first entry,
  // and one for Chat becomes the third.
  return isKnown ? messages.map((other) => (other.topic === Topic ? message : other)) : [...messages, message]
}

/**
 * Passes the current messages to the callback until the returned function is called. Polls every ten minutes until
 * there is a message, then listens on a WebSocket; when that closes, polls again.
 */
export function startMqMessageCheck(
  comId: string | undefined,
  onMqMessage: (messages: MaintenanceMessage[]) => void,
): () => void {
  let mqMessage: MaintenanceMessage[] = []
  let socket: WebSocket | undefined
  let timer: ReturnType<typeof setTimeout>
  let pause = firstPause
  let ended = false

  function announce(messages: MaintenanceMessage[]) {
    mqMessage = messages
    onMqMessage(messages)
  }

  async function poll() {
    // Set before the request, so a failed or malformed answer still leads to another one in ten
    // minutes.
    timer = setTimeout(() => void poll(), pollTime)
    const answer = await getProviderMessage({ ComId: comId }).catch((failure: unknown) => {
      logCrashMessage('getProviderMessage', failure)
    })
    if (ended || typeof answer?.Data?.hasMessage !== 'boolean') return
    const { hasMessage } = answer.Data
    const mqMessages = listOf(answer.Data.mqMessages)
    if (!hasMessage) announce([])
    else if (mqMessages.length) {
      // From here on the closing of the socket brings the next request, so the timer would only
      // add a second one.
      clearTimeout(timer)
      announce(mqMessages)
      socket = connect()
    }
  }

  function connect() {
    const connection = new WebSocket(EnvConfig.MaintenanceAnnouncementSystemWSUrl)
    let heart: ReturnType<typeof setInterval>
    const send = (frame: object) => connection.readyState === WebSocket.OPEN && connection.send(JSON.stringify(frame))
    connection.onopen = () => {
      send({ Type: 'subscribe', Data: { Client: 'DovrinApp', ComId: comId } })
      send({ Type: 'ping' })
      heart = setInterval(() => {
        // Only a socket that lasts for a beat resets the pause. One that opens and soon closes
        // goes on doubling it.
        pause = firstPause
        send({ Type: 'ping' })
      }, beatTime)
    }
    connection.onmessage = ({ data }) => {
      const frame = parseRecord<Frame>(String(data))
      if (frame && !ended) announce(update(mqMessage, frame))
    }
    connection.onclose = () => {
      clearInterval(heart)
      if (ended) return
      timer = setTimeout(() => void poll(), pause)
      // The pauses run 5, 10, 20, 40 seconds and so on, up to ten minutes.
      pause = Math.min(pause * 2, pollTime)
    }
    return connection
  }

  void poll()
  return () => {
    // Set before the socket is closed, as its close handler would otherwise start a new timer.
    ended = true
    clearTimeout(timer)
    socket?.close()
  }
}
