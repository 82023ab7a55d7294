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
}

const send = (socket: WebSocket | undefined, message: object) => socket?.send(JSON.stringify(message) + end)

const readMessages = (frame: string) =>
  frame
    .split(end)
    .filter(Boolean)
    .map((text): unknown => JSON.parse(text))
    .filter(isRecord)

/** Phones only listen: there is nothing that they could ask the hub to do. */
function receive(socket: WebSocket, { type, target, invocationId }: Record<string, unknown>) {
  if (type === kinds.close) socket.close()
  if (type === kinds.invocation && invocationId)
    send(socket, { type: kinds.completion, invocationId, error: `Unknown hub method '${String(target)}'` })
}

/** Tells phones about their chats. A call negotiates each connection, which is then opened under a secret name. */
export class ChatHub {
  #connections = new Map<string, Connection>()

  negotiate({ tokens }: State, { headers }: IncomingMessage) {
    const { scheme, token = '' } = readAuth(headers) ?? {}
    const member = scheme === 'Bearer' && tokens.check('chat', token)?.member
    if (!member) throw new Refusal(401000, 'The chat token is unknown or has run out')
    const [id, secret] = [randomUUID(), randomUUID()]
    this.#connections.set(secret, { id, member })
    const availableTransports = [{ transport: 'WebSockets', transferFormats: ['Text'] }]
    return { negotiateVersion: 1, connectionId: id, connectionToken: secret, availableTransports }
  }

  open({ tokens }: State, query: URLSearchParams, socket: WebSocket) {
    const secret = query.get('id') ?? ''
    const connection = this.#connections.get(secret)
    const owner = tokens.check('chat', query.get('access_token') ?? '')
    if (!connection || connection.socket || owner?.member !== connection.member) {
      socket.close(1008)
      return
    }
    connection.socket = socket
    let isReady = false
    onFrame(socket, (frame) => {
      const messages = readMessages(frame)
      if (!isReady) {
        if (messages.shift()?.protocol !== 'json') throw new Error('Only JSON is spoken here')
        isReady = true
        send(socket, {})
      }
      for (const message of messages) receive(socket, message)
    })
    const beat = setInterval(() => send(socket, { type: kinds.ping }), beatTime)
    socket.on('close', () => {
      clearInterval(beat)
      this.#connections.delete(secret)
    })
  }

  /** Lets a connection hear what concerns its member. */
  subscribe(id: string, member: string) {
    const connection = Array.from(this.#connections.values()).find((connection) => connection.id === id)
    if (connection?.member !== member) throw new Refusal(404000, 'This member has no such connection')
    send(connection.socket, { type: kinds.invocation, target: 'User-OnSubscribed', arguments: [{ UserId: member }] })
  }
}

/** The hub's side of the chat host. */
export const hub = {
  take(state, address, call, response) {
    if (call.method !== 'POST' || !address.startsWith('/ChatHub/negotiate?')) return false
    const answer = JSON.stringify(state.chatHub.negotiate(state, call))
    response.writeHead(200, { 'content-type': 'application/json' }).end(answer)
    return true
  },
  connect(state, address, socket) {
    const [path, query] = address.split('?')
    if (path === '/ChatHub') state.chatHub.open(state, new URLSearchParams(query), socket)
    else socket.close(1008)
  },
} satisfies Partial<Host>
