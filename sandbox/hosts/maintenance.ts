/*
 * Keeps the current announcements and sends changes to the sockets that have subscribed. The HTTP
 * route reads the same list, so a client that connects late learns from it what was published
 * before, as subscribing sends nothing back.
 */
import type { WebSocket } from 'ws'
import type { Host } from '../endpoint.ts'
import { isRecord } from '../fields.ts'
import { onFrame } from '../sockets.ts'

interface Announcement {
  topic: string
  title: string
  message: string
  startAtUtc?: string
  endAtUtc?: string
}

/** Announcements of outages: none, until somebody publishes one. */
export class Announcements {
  current: Announcement[] = []
  #listeners = new Set<WebSocket>()

  /**
   * A socket counts as a listener only after its subscribe frame, and is dropped when it closes.
   */
  listen(socket: WebSocket) {
    onFrame(socket, (text) => {
      const frame: unknown = JSON.parse(text)
      if (isRecord(frame) && frame.Type === 'subscribe') this.#listeners.add(socket)
    })
    socket.on('close', () => this.#listeners.delete(socket))
  }

  publish(announcement: Announcement) {
    // There is at most one announcement per topic: a new one removes its predecessor and goes to
    // the end.
    this.current = [...this.current.filter(({ topic }) => topic !== announcement.topic), announcement]
    this.#tell(announcement)
  }

  withdraw() {
    // The old list is held back because its topics are still needed after `current` is emptied.
    // Listeners get a blank title and message for each topic.
    const withdrawn = this.current
    this.current = []
    for (const { topic } of withdrawn) this.#tell({ topic, title: '', message: '' })
  }

  #tell({ topic, title, message, startAtUtc, endAtUtc }: Announcement) {
    // JSON.stringify leaves out the times that are undefined.
    const frame = { Topic: topic, Title: title, Message: message, StartAtUtc: startAtUtc, EndAtUtc: endAtUtc }
    for (const socket of this.#listeners) socket.send(JSON.stringify(frame))
  }
}

export const maintenance: Host = {
  base: '/api',
  key: 'maintenance',
  versionless: true,
  connect: ({ announcements }, address, socket) =>
    address === '/ws' ? announcements.listen(socket) : socket.close(1008),
  routes: [
    {
      method: 'GET',
      path: '/Provider/DovrinApp/Message',
      scheme: 'ApiKey',
      query: { ComId: 'text?' },
      bare: true,
      answer: ({ announcements: { current } }) => ({ hasMessage: current.length > 0, mqMessages: current }),
    },
  ],
}
