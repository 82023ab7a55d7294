/*
 * Keeps the app's SQLite tables and builds the statements that run on them. Reads and batches
 * first await `openDatabase`, which tests the connection, drops obsolete tables and creates the
 * current ones, once for all callers. The string builders only return statements, so that several
 * can go into one `batchStore` transaction.
 */
import { $sleep } from '@/base/data'
import { $getLocalStorageControl, $setLocalStorageControl } from '@/base/deviceRecord'
import { $versionCompare } from '@/base/formats'
import { runSql } from '@/device/storage/sqlite'
import type { SqlValue, Statement } from '@/device/storage/sqliteEngine'
import { useAppStore } from '../store/appStore'

const database = 'dovrinLife'

/**
 * Inserts name no columns, so this order is also the order of the values. An existing table keeps
 * its old columns: with a 14th name here, inserts into a table of 13 would fail.
 */
export const memberCardColumns = [
  'card_id',
  'card_name',
  'card_icon',
  'card_color',
  'code_type',
  'create_time',
  'customize_name',
  'family_card_id',
  'favorite',
  'member_code',
  'personal',
  'tablet_id',
  'tablet_note',
] as const

/**
 * The columns have no type, so SQLite keeps 999 and '999' apart, also when the tables are joined
 * on `card_id`.
 */
const tables = [
  `memberCardList (${memberCardColumns.join()})`,
  'memberCardSetName (card_id, member_code, displayName, primary key (card_id, member_code))',
]

/** Obsolete tables, keyed by the first app version without them. */
const droppedTables = {
  '2.6.1': ['Ad_ActiveIcon'],
  '2.7.0': ['lifeServiceBanner'],
  '4.8.0': [
    'Ad_FooterTips',
    'Ad_ActiveIcon',
    'Ad_Page',
    'Ad_Region',
    'Ad_Community',
    'Ad_Banner',
    'Ad_BannerImages',
    'Ad_FeatureService',
    'Ad_Bulletin',
    'Ad_BulletinButton',
  ],
}

/**
 * The steps of `open` call this directly. Through `batchStore` they would wait for the very
 * opening that they are part of.
 */
const write = (batch: Statement[], erases = false) => runSql({ database, batch, changes: true, erases })
const plain = (statement: string): Statement => ({ statement, params: [] })

const checkDB = () =>
  runSql({ database, batch: [plain('select 1')], changes: false }).catch(() => {
    throw new Error('sqlOperation, checkDB, 96')
  })

/** Drops obsolete tables. The version is stored only on success, so a failed migration is retried. */
export async function checkSQLVersion() {
  const { version } = useAppStore()
  const before = $getLocalStorageControl('SQLite_version')
  if (before === version) return
  // Without a stored version nothing is dropped. Coming from 2.6.1, the lists of 2.7.0 and 4.8.0
  // apply, 11 tables in all.
  const dropped = Object.entries(droppedTables)
    .filter(([first]) => before && $versionCompare(first, before) > 0)
    .flatMap(([, names]) => names.map((name) => plain(`drop table if exists ${name}`)))
  if (dropped.length) await write(dropped)
  $setLocalStorageControl('SQLite_version', version)
}

const init = () => write(tables.map((table) => plain(`create table if not exists ${table}`)))

async function open() {
  await checkDB()
  // A failed migration only leaves old tables behind, so it doesn't keep the database from
  // opening.
  await checkSQLVersion().catch(() => undefined)
  await init()
}

let opening: Promise<void> | undefined

/** Opens the database on first use, with one retry after a second. */
const openDatabase = () =>
  (opening ??= open()
    .catch(() => $sleep(1000).then(open))
    .catch((failure: unknown) => {
      // Lets the next call try again. Otherwise the rejected promise would be kept, and every
      // later call would fail with it.
      opening = undefined
      throw failure
    }))

/**
 * An empty condition means all rows.
 */
const where = (condition: string) => (condition ? ` where ${condition}` : '')

/** The values are bound to the `?` placeholders of the condition, in order. */
export async function readStore<Row>(
  columns: string,
  table: string,
  condition = '',
  tail = '',
  params: SqlValue[] = [],
) {
  await openDatabase()
  const statement = `select ${columns} from ${table}${where(condition)} ${tail}`
  return (await runSql({ database, batch: [{ statement, params }], changes: false })) as Row[]
}

export const insertStoreString = (table: string, params: SqlValue[]): Statement => ({
  statement: `insert into ${table} values (${params.map(() => '?').join()})`,
  params,
})

export const deleteStoreString = (table: string, condition = '', params: SqlValue[] = []): Statement => ({
  statement: `delete from ${table}${where(condition)}`,
  params,
})

/** Runs the statements in one transaction. With `erases`, nothing that they delete can come back. */
export async function batchStore(batch: Statement[], { erases = false } = {}) {
  await openDatabase()
  await write(batch, erases)
}

export const insertStore = (table: string, params: SqlValue[]) => batchStore([insertStoreString(table, params)])

/**
 * The values fill the placeholders of `changes` first, then those of `condition`.
 */
export const updateStore = (table: string, changes: string, condition: string, params: SqlValue[]) =>
  batchStore([{ statement: `update ${table} set ${changes}${where(condition)}`, params }])
