import type { SqlRow, Statement } from './sqliteEngine'

export interface SqlRequest {
  database: string
  batch: Statement[]
  /** Must be true for statements that write, or their changes aren't saved. */
  changes: boolean
  /** What the statements delete must be gone for good: if the disk is too full for the new file, the old one is deleted. */
  erases?: boolean
}

export type SqlAnswer = { rows: SqlRow[] } | { problem: string }

let worker: Worker | undefined
const startWorker = () => new Worker(new URL('./sqlite.worker.ts', import.meta.url), { type: 'module' })

/** Runs the statements in one transaction and returns the last one's rows. The first call loads the engine. */
export function runSql(request: SqlRequest) {
  const engine = (worker ??= startWorker())
  return new Promise<SqlRow[]>((resolve, reject) => {
    const { port1, port2 } = new MessageChannel()
    const fail = () => {
      worker = undefined
      reject(new Error('The database engine could not be loaded'))
    }
    engine.addEventListener('error', fail, { once: true })
    port1.onmessage = ({ data }: MessageEvent<SqlAnswer>) => {
      engine.removeEventListener('error', fail)
      port1.close()
      if ('rows' in data) resolve(data.rows)
      else reject(new Error(data.problem))
    }
    engine.postMessage(request, [port2])
  })
}
