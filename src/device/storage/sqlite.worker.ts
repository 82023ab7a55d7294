import { accessIndexedDb } from './indexedDb'
import type { SqlAnswer, SqlRequest } from './sqlite'
import { loadEngine, type SqlRow } from './sqliteEngine'

let engine: ReturnType<typeof loadEngine> | undefined

/** If loading fails, the next request retries. */
const startEngine = () =>
  (engine ??= loadEngine().catch((failure: unknown) => {
    engine = undefined
    throw failure
  }))

async function answer({ database, batch, changes }: SqlRequest): Promise<SqlAnswer> {
  try {
    const run = await startEngine()
    let rows: SqlRow[] = []
    if (changes) {
      await accessIndexedDb<Uint8Array>(database, (kept) => {
        const result = run(batch, kept)
        rows = result.rows
        return result.file
      })
    } else {
      rows = run(batch, await accessIndexedDb(database)).rows
    }
    return { rows }
  } catch (error) {
    return { problem: String(error) }
  }
}

addEventListener('message', ({ data, ports }: MessageEvent<SqlRequest>) => {
  void answer(data).then((result) => ports[0]?.postMessage(result))
})
