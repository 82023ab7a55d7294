import initSqlite from '@sqlite.org/sqlite-wasm'

export type SqlValue = string | number | boolean | null

/** An SQL statement with the values for its `?` placeholders. */
export interface Statement {
  statement: string
  params: SqlValue[]
}

export type SqlRow = Record<string, SqlValue>

type Sqlite = Awaited<ReturnType<typeof initSqlite>>

/** Opens an empty database in place of a damaged one, or it would fail for ever. */
function openCopy({ capi, oo1, wasm }: Sqlite, file?: Uint8Array) {
  const database = new oo1.DB()
  if (!file) return database
  try {
    const memory = wasm.allocFromTypedArray(file)
    const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE | capi.SQLITE_DESERIALIZE_RESIZEABLE
    const size = file.byteLength
    database.checkRc(capi.sqlite3_deserialize(database.pointer ?? 0, 'main', memory, size, size, flags))
    if (database.selectValue('pragma quick_check(1)') === 'ok') return database
  } catch {
    // It is damaged, too.
  }
  database.close()
  return new oo1.DB()
}

/**
 * Loads an engine that runs statements on an in-memory copy of a database file (or an empty database). Saving the new
 * file only on success makes that a transaction.
 */
export async function loadEngine() {
  const sqlite = await initSqlite()
  return (batch: Statement[], file?: Uint8Array) => {
    const database = openCopy(sqlite, file)
    try {
      const results = batch.map(({ statement, params }) =>
        database.exec({ sql: statement, bind: params, rowMode: 'object', returnValue: 'resultRows' }),
      )
      database.exec('vacuum') // or the file would still hold what was deleted
      return { rows: (results.at(-1) ?? []) as SqlRow[], file: sqlite.capi.sqlite3_js_db_export(database) }
    } finally {
      database.close()
    }
  }
}
