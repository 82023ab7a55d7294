import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'

/** The connections that stay open: WebSockets and event streams. */
export class Connections {
  #webSockets = new WebSocketServer({ noServer: true })
  #open = new Set<Duplex>()

  add(connection: Duplex) {
    this.#open.add(connection)
    connection.on('close', () => this.#open.delete(connection))
  }

  addWebSocket(call: IncomingMessage, connection: Duplex, head: Buffer, accept: (socket: WebSocket) => void) {
    this.add(connection)
    this.#webSockets.handleUpgrade(call, connection, head, accept)
  }

  /** Ends them like a lost network does, without a word. Tells how many there were. */
  cut() {
    const connections = [...this.#open]
    for (const connection of connections) connection.destroy()
    return connections.length
  }
}

/** Hears the frames of a WebSocket, and ends it at the first one that makes no sense. */
export function onFrame(socket: WebSocket, handler: (frame: string) => void) {
  socket.on('message', (data) => {
    try {
      handler((data as Buffer).toString())
    } catch {
      socket.close(1007)
    }
  })
}
