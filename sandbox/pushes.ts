import type { ServerResponse } from 'node:http'

const write = (app: ServerResponse, push: object, kind = 'message') =>
  app.write(`event: ${kind}\ndata: ${JSON.stringify(push)}\n\n`)

/** The connections of running apps, through which pushes reach them. */
export class Pushes {
  #apps = new Map<ServerResponse, string>()
  #tapped?: object
  #keep: (push: object, pushId?: string) => object

  /** `keep` notes a push in the message box, and returns it as it is sent. */
  constructor(keep: (push: object, pushId?: string) => object) {
    this.#keep = keep
  }

  /** Keeps the connection of an app whose phone has this push id. */
  connect(app: ServerResponse, pushId: string) {
    app.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-cache' })
    app.write(': connected\n\n')
    if (this.#tapped) write(app, this.#tapped)
    this.#tapped = undefined
    const beat = setInterval(() => app.write(': still here\n\n'), 25_000).unref()
    this.#apps.set(app, pushId)
    app.on('close', () => {
      clearInterval(beat)
      this.#apps.delete(app)
    })
  }

  /** Sends to one phone or to all, and tells how many apps got it. The push vendor's own go to its SDK. */
  send(push: object, pushId?: string, kind: 'message' | 'vendor' = 'message') {
    const apps = Array.from(this.#apps).filter(([, id]) => pushId === undefined || id === pushId)
    const sent = kind === 'message' ? this.#keep(push, pushId) : push
    for (const [app] of apps) write(app, sent, kind)
    return apps.length
  }

  /** Somebody taps it while the app isn't running: the next app that starts finds it. */
  startApp(push: object) {
    this.#tapped = this.#keep(push)
  }
}
