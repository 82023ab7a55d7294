/*
 * Runs SQL batches in a worker and answers each request through the port that came with it.
 * Failures, including one while loading the engine, come back as a `problem` string.
 */
import { accessKept } from './browserStorage'
import type { SqlAnswer, SqlRequest } from './sqlite'
import { loadEngine, type SqlRow } from './sqliteEngine'

const engine = loadEngine()

async function answer({ database, batch, changes }: SqlRequest): Promise<SqlAnswer> {
  try {
    const run = await engine
    let rows: SqlRow[] = []
    if (changes) {
      // The callback has to return the changed file, so the rows leave through the outer variable.
      await accessKept<Uint8Array>(database, (kept) => {
        const result = run(batch, kept)
        rows = result.rows
        return result.file
      })
    } else {
      rows = run(batch, await accessKept(database)).rows
    }
    return { rows }
  } catch (error) {
    return { problem: String(error) }
  }
}

addEventListener('message', ({ data, ports }: MessageEvent<SqlRequest>) => {
  void answer(data).then((result) => ports[0]?.postMessage(result))
})
