/*
 * Answers the SQL requests posted to this worker, each through the port that came with it. A read
 * runs on the stored file, while a change runs inside a read-write IndexedDB transaction, so no
 * other tab can write between reading the old file and saving the new one. A file that can't be
 * saved stays in memory, and later requests prefer it to the stored one.
 */
import { accessIndexedDb } from './indexedDb'
import type { SqlAnswer, SqlRequest } from './sqlite'
import { loadEngine } from './sqliteEngine'

let engine: ReturnType<typeof loadEngine> | undefined

/** If loading fails, the next request retries. */
const startEngine = () =>
  (engine ??= loadEngine().catch((failure: unknown) => {
    engine = undefined
    throw failure
  }))

/** Files that couldn't be stored, as when the disk is full. They are lost when the app ends. */
const unstored = new Map<string, Uint8Array>()

async function change(run: Awaited<ReturnType<typeof startEngine>>, { database, batch, erases }: SqlRequest) {
  const apply = (kept?: Uint8Array) => run(batch, unstored.get(database) ?? kept)
  let result: ReturnType<typeof run> | undefined
  try {
    await accessIndexedDb<Uint8Array>(database, (kept) => (result = apply(kept)).file)
    unstored.delete(database)
  } catch (problem) {
    // A failing statement is the caller's problem. Any other failure is taken as one of the
    // storage.
    if ((problem as Error).name === 'SQLite3Error') throw problem
    // If only the saving failed, the result is already there and is reused.
    result ??= apply() // without even reading the storage
    if (erases) await accessIndexedDb(database, () => undefined)
    unstored.set(database, result.file)
  }
  return result?.rows ?? []
}

async function answer(request: SqlRequest): Promise<SqlAnswer> {
  const { database, batch, changes } = request
  try {
    const run = await startEngine()
    if (changes) return { rows: await change(run, request) }
    return { rows: run(batch, unstored.get(database) ?? (await accessIndexedDb(database))).rows }
  } catch (error) {
    return { problem: String(error) }
  }
}

addEventListener('message', ({ data, ports }: MessageEvent<SqlRequest>) => {
  void answer(data).then((result) => ports[0]?.postMessage(result))
})
