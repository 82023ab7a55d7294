/*
 * Runs the chat hub's connections over WebSockets, from the negotiating call to the closed socket.
 * A phone first negotiates with its chat token and gets a public id and a secret, then opens a
 * socket under that secret, and its first message must agree on JSON. After that the hub pushes
 * events to the sockets whose member or rooms match. The connection map is shared by these steps,
 * while delayed work is kept in a separate set of timers.
 */
import { randomUUID } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import type { WebSocket } from 'ws'
import { readAuth } from '../auth.ts'
import { Refusal, type Host } from '../endpoint.ts'
import { isRecord } from '../fields.ts'
import { onFrame } from '../sockets.ts'
import type { State } from '../state.ts'

const beatTime = 15_000
/** Ends every message; one frame may hold several. */
const end = '\x1e'
const kinds = { invocation: 1, completion: 3, ping: 6, close: 7 }

interface Connection {
  id: string
  member: string
  socket?: WebSocket
  rooms: Set<string>
}

/**
 * A connection that is negotiated but not yet opened has no socket, so its messages are dropped
 * and not kept for later.
 */
const send = (socket: WebSocket | undefined, message: object) => socket?.send(JSON.stringify(message) + end)

/**
 * The text after the last separator is empty and is filtered out: '{"type":6}\x1e' splits into the
 * message and ''. Malformed JSON throws, while valid JSON that is not a record is skipped.
 */
const readMessages = (frame: string) =>
  frame
    .split(end)
    .filter(Boolean)
    .map((text): unknown => JSON.parse(text))
    .filter(isRecord)

/** Phones only listen: there is nothing that they could ask the hub to do. */
function receive(socket: WebSocket, { type, target, invocationId }: Record<string, unknown>) {
  if (type === kinds.close) socket.close()
  // A call without an invocationId expects no completion, so it is passed over silently.
  if (type === kinds.invocation && invocationId)
    send(socket, { type: kinds.completion, invocationId, error: `Unknown hub method '${String(target)}'` })
}

/** Tells phones about their chats. A call negotiates each connection, which is then opened under a secret name. */
export class ChatHub {
  /**
   * Keyed by the secret, not by the public id, which is why #find has to search the values.
   */
  #connections = new Map<string, Connection>()

  negotiate({ tokens }: State, { headers }: IncomingMessage) {
    const { scheme, token = '' } = readAuth(headers) ?? {}
    const member = scheme === 'Bearer' && tokens.check('chat', token)?.member
    if (!member) throw new Refusal(401000, 'The chat token is unknown or has run out')
    const [id, secret] = [randomUUID(), randomUUID()]
    // The entry has no socket yet. It is filled in by open, which accepts a secret for one socket.
    this.#connections.set(secret, { id, member, rooms: new Set() })
    const availableTransports = [{ transport: 'WebSockets', transferFormats: ['Text'] }]
    return { negotiateVersion: 1, connectionId: id, connectionToken: secret, availableTransports }
  }

  open({ tokens }: State, query: URLSearchParams, socket: WebSocket) {
    const secret = query.get('id') ?? ''
    const connection = this.#connections.get(secret)
    const owner = tokens.check('chat', query.get('access_token') ?? '')
    // Turns away an unknown secret, a second socket on the same connection, and a token that
    // belongs to another member.
    if (!connection || connection.socket || owner?.member !== connection.member) {
      socket.close(1008)
      return
    }
    connection.socket = socket
    let isReady = false
    onFrame(socket, (frame) => {
      const messages = readMessages(frame)
      if (!isReady) {
        // The first message is the handshake. Taking it off the list lets further messages in the
        // same frame go on to receive.
        if (messages.shift()?.protocol !== 'json') throw new Error('Only JSON is spoken here')
        isReady = true
        // An empty object tells the phone that the handshake succeeded.
        send(socket, {})
      }
      for (const message of messages) receive(socket, message)
    })
    const beat = setInterval(() => send(socket, { type: kinds.ping }), beatTime)
    // Stops the pings and forgets the connection with its rooms. A phone that comes back must
    // negotiate again.
    socket.on('close', () => {
      clearInterval(beat)
      this.#connections.delete(secret)
    })
  }

  #find(id: string, member: string) {
    const connection = Array.from(this.#connections.values()).find((connection) => connection.id === id)
    // An unknown id and another member's id get the same refusal.
    if (connection?.member !== member) throw new Refusal(404000, 'This member has no such connection')
    return connection
  }

  #tell(isConcerned: (connection: Connection) => boolean, event: string, payload: object) {
    for (const connection of this.#connections.values())
      if (isConcerned(connection))
        send(connection.socket, { type: kinds.invocation, target: event, arguments: [payload] })
  }

  /** Answers a subscription to what concerns a member. Their connections hear it anyway. */
  subscribe(id: string, member: string) {
    const subscribed = this.#find(id, member)
    // Compares the object itself, so the member's other connections don't get this answer.
    this.#tell((connection) => connection === subscribed, 'User-OnSubscribed', { UserId: member })
  }

  /** Lets a connection hear what happens in a room. */
  enter(id: string, member: string, RoomId: string) {
    const entered = this.#find(id, member)
    entered.rooms.add(RoomId)
    this.#tell((connection) => connection === entered, 'Room-OnSubscribed', { RoomId })
  }

  leave(id: string, member: string, room: string) {
    this.#find(id, member).rooms.delete(room)
  }

  tellRoom = (room: string, event: string, payload: object) =>
    this.#tell(({ rooms }) => rooms.has(room), event, payload)

  tellMember = (member: string, event: string, payload: object) =>
    this.#tell((connection) => connection.member === member, event, payload)

  #timers = new Set<NodeJS.Timeout>()

  /** For the other side of a chat, which reads and answers after a moment. */
  later(ms: number, work: () => void) {
    // The timer leaves the set before its work runs, so the set holds just what is still pending.
    // With unref a waiting timer doesn't keep the process alive.
    const timer = setTimeout(() => {
      this.#timers.delete(timer)
      work()
    }, ms).unref()
    this.#timers.add(timer)
  }

  /** Drops what was still to happen, because the rooms begin anew. */
  reset() {
    // Connections and the rooms they have entered stay as they are.
    for (const timer of this.#timers) clearTimeout(timer)
    this.#timers.clear()
  }
}

/** The hub's side of the chat host. */
export const hub = {
  // Returns false without touching the response unless the call is a negotiation.
  take(state, address, call, response) {
    if (call.method !== 'POST' || !address.startsWith('/ChatHub/negotiate?')) return false
    const answer = JSON.stringify(state.chatHub.negotiate(state, call))
    response.writeHead(200, { 'content-type': 'application/json' }).end(answer)
    return true
  },
  connect(state, address, socket) {
    // Without a query the parameters are empty, so open finds no connection and closes the socket.
    const [path, query] = address.split('?')
    if (path === '/ChatHub') state.chatHub.open(state, new URLSearchParams(query), socket)
    else socket.close(1008)
  },
} satisfies Partial<Host>
