/*
 * Serves JSON trees over HTTP, either as a single read or as an event stream that follows changes.
 * A path such as /a/b.json becomes a list of names, which Database uses to find a node. Each write
 * changes the tree first and then tells the listeners whose node lies above, at or below the
 * changed one.
 */
import type { ServerResponse } from 'node:http'
import type { Host } from '../endpoint.ts'
import { isRecord } from '../fields.ts'

const beatTime = 30_000

const isNode = (value: unknown): value is Record<string, unknown> => isRecord(value) || Array.isArray(value)

/**
 * Walks down one name per call and sets the value when none is left, so an empty path replaces the
 * whole tree. Existing nodes are changed in place, and anything on the way that can't hold
 * children gives way to an object: writing 2 at ['a', 'b'] in { a: 1 } gives { a: { b: 2 } }.
 */
function put(node: unknown, [name, ...rest]: string[], value: unknown): unknown {
  if (name === undefined) return value
  const changed = isNode(node) ? node : {}
  changed[name] = put(changed[name], rest, value)
  return changed
}

/**
 * True if `other` is the beginning of `path`: ['a', 'b'] is within ['a'], and any path is within
 * the empty one.
 */
const isWithin = (path: string[], other: string[]) => other.every((name, place) => path[place] === name)

function tell(listener: ServerResponse, event: string, data: unknown) {
  listener.write(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`)
}

/** A tree of nodes. Whoever listens to one hears its value at once, then every change in it. */
class Database {
  /**
   * Kept as a function because writes change the tree in place; a reset needs a newly built one.
   */
  #firstTree: () => object
  #tree: unknown
  #listeners = new Map<ServerResponse, string[]>()

  constructor(firstTree: () => object) {
    this.#firstTree = firstTree
    this.#tree = firstTree()
  }

  reset() {
    // Writing at the root reaches all listeners, so each one gets its value from the new tree.
    this.write([], this.#firstTree())
  }

  read(path: string[]) {
    // Missing nodes give null and not undefined, which JSON.stringify wouldn't turn into valid
    // JSON text.
    return path.reduce((node, name) => (isNode(node) ? node[name] : null), this.#tree) ?? null
  }

  write(path: string[], value: unknown) {
    this.#tree = put(this.#tree, path, value)
    for (const [listener, own] of this.#listeners) {
      // A write at or above the listener's node sends its whole value again, under '/'. A write
      // below it sends just the change with a relative path: for a listener at ['a'], a write to
      // ['a', 'b', 'c'] arrives as '/b/c'.
      if (isWithin(own, path)) tell(listener, 'put', { path: '/', data: this.read(own) })
      else if (isWithin(path, own)) tell(listener, 'put', { path: `/${path.slice(own.length).join('/')}`, data: value })
    }
  }

  listen(path: string[], listener: ServerResponse) {
    listener.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-cache' })
    tell(listener, 'put', { path: '/', data: this.read(path) })
    // The timer is unreferenced so that an open stream's beat doesn't keep the process running by
    // itself.
    const beat = setInterval(() => tell(listener, 'keep-alive', null), beatTime).unref()
    this.#listeners.set(listener, path)
    // Without this, the beat and later writes would go on to a closed response.
    listener.on('close', () => {
      clearInterval(beat)
      this.#listeners.delete(listener)
    })
  }
}

/** What the app reads. The notices are closed, and show the form of an open one. */
const firstTree = () => ({
  Bulletin: {
    dovrinNoticeControl: {
      android: {
        update: [{ open: 0, AppVersion: '4.21.0', ignore: 1, title: '新版本', content: '新版本已經推出。' }],
        notice: [{ open: 0, page: [], title: '系統公告', content: '客服專線今天暫停服務。' }],
        plusPay: [{ open: 0, title: '系統通知', content: '錢包正在維護。' }],
      },
    },
  },
  ECDovrin: {
    CategoryCornerMark: [{ idArray: [227], text: '熱門', color: '#c23b16' }],
    RedirectToExternalLink: [244],
  },
})

export const createDatabases = () => ({
  database: new Database(firstTree),
  'vendor-database': new Database(() => ({})),
})

/** Every node has an address of its own, for a look at it or, as an event stream, to listen to it. */
export const databaseHost = (name: keyof ReturnType<typeof createDatabases>): Host => ({
  base: '',
  routes: [],
  take({ databases, connections }, address, { method, headers, socket }, response) {
    // Names are decoded after the split, so an encoded slash stays part of its name.
    // '/ECDovrin/CategoryCornerMark.json' gives two names.
    const path = /^\/(.+)\.json$/.exec(address)?.[1]?.split('/').map(decodeURIComponent)
    if (!path || method !== 'GET') return false
    const database = databases[name]
    if (headers.accept === 'text/event-stream') {
      connections.add(socket)
      database.listen(path, response)
    } else response.writeHead(200, { 'content-type': 'application/json' }).end(JSON.stringify(database.read(path)))
    return true
  },
})
