// Runs the journeys in a mode of e2e/modes/, and compares what it finds with what has been accepted.
import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { format, resolveConfig } from 'prettier'

/** @typedef {{ endpoint: string, messages: string[], journey: string }} Found */
/** @typedef {Omit<Found, 'messages'> & { messages: string[] | null }} Row */

const [mode = '', ...values] = process.argv.slice(2)
const options = ['--retries=0', '--trace=off', '--reporter=dot', ...values.filter((value) => value !== '--accept')]
const folder = `.cache/${mode}`
const acceptedFile = `e2e/modes/${mode}.json`

/** @type {Found[]} */
const found = []
/** @type {Set<string>} */
const tried = new Set()

/** Returns the journeys that have found something. @param {string[]} [journeys] */
function run(journeys) {
  rmSync(`${folder}/records.jsonl`, { force: true })
  const titles = journeys?.map((journey) => journey.replaceAll(' › ', ' ').replace(/[.*+?^${}()|[\]\\]/g, '\\$&'))
  const selection = titles ? [`--grep=(${titles.join('|')})$`] : []
  const env = { ...process.env, JOURNEY_MODE: mode, ...(journeys && { KEEP_BUILD: 'yes' }) }
  const { status } = spawnSync(
    process.execPath,
    ['node_modules/@playwright/test/cli.js', 'test', ...options, ...selection],
    { stdio: 'inherit', env },
  )
  if (status) process.exitCode = status
  if (!existsSync(`${folder}/records.jsonl`)) return []
  /** @type {Row[]} */
  const records = readFileSync(`${folder}/records.jsonl`, 'utf8')
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line))
  for (const { messages, ...record } of records) if (messages) found.push({ ...record, messages })
  for (const { endpoint } of records) tried.add(endpoint)
  return [...new Set(records.map(({ journey }) => journey))]
}

rmSync(folder, { recursive: true, force: true })
mkdirSync(folder, { recursive: true })
let journeys = run()
// Each of these journeys ended at a write, and now gets further.
while (mode !== 'double-taps' && journeys.length) journeys = run(journeys)

/** @type {Record<string, string[]>} */
const accepted = existsSync(acceptedFile) ? JSON.parse(readFileSync(acceptedFile, 'utf8')) : {}

/** @param {Found} row */
const isAccepted = ({ endpoint, messages }) => messages.every((text) => accepted[endpoint]?.includes(text))

const rows = [...new Map(found.map((one) => [`${one.endpoint} ${one.messages.join()}`, one])).values()]
  .map((one) => ({ ...one, messages: one.messages.length ? one.messages : [''] })) // silence is accepted like a text
  .sort((a, b) => (a.endpoint < b.endpoint ? -1 : 1))
const fresh = rows.filter((row) => !isAccepted(row))

/** @param {string} title @param {Found[]} rows */
function printTable(title, rows) {
  if (!rows.length) return
  console.log(`\n${title}:\n\n| Endpoint | What happened | Journey |\n| --- | --- | --- |`)
  for (const { endpoint, messages, journey } of rows)
    console.log(`| ${endpoint} | ${messages.join(' / ')} | ${journey} |`)
}

/** @param {Found[]} rows */
const countEndpoints = (rows) => new Set(rows.map(({ endpoint }) => endpoint)).size

/** Doesn't count a message that says that the write may have succeeded. @param {string} text */
const speaksOfFailure = (text) => /失敗|再試|錯誤|異常|稍[後候]|無法|重新/.test(text) && !text.includes('可能已')

printTable('Accepted', rows.filter(isAccepted))
printTable('Not accepted yet', fresh)
console.log(`\nEndpoints: ${countEndpoints(rows)} of ${tried.size}`)
if (mode === 'lost-responses') {
  const failures = rows.filter(({ messages }) => messages.some(speaksOfFailure))
  console.log(`After which the app spoke of a failure: ${countEndpoints(failures)}`)
}

if (values.includes('--accept')) {
  for (const { endpoint, messages } of fresh)
    accepted[endpoint] = [...new Set([...(accepted[endpoint] ?? []), ...messages])].sort()
  const sorted = Object.fromEntries(Object.entries(accepted).sort(([a], [b]) => (a < b ? -1 : 1)))
  const style = { ...(await resolveConfig(acceptedFile)), parser: 'json' }
  writeFileSync(acceptedFile, await format(JSON.stringify(sorted), style))
} else if (fresh.length) process.exitCode = 1
