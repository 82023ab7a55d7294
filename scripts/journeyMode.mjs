// Runs the journeys in a mode of e2e/modes/, and compares what it finds with what has been accepted.
import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { format } from 'prettier'

/** @typedef {{ endpoint: string, messages: string[], journey: string }} Found */

const [mode = '', ...values] = process.argv.slice(2)
const options = values.filter((value) => value !== '--accept')
const folder = `.cache/${mode}`
const acceptedFile = `e2e/modes/${mode}.json`

rmSync(folder, { recursive: true, force: true })
mkdirSync(folder, { recursive: true })
writeFileSync(`${folder}/records.jsonl`, '')
const { status } = spawnSync('playwright', ['test', '--retries=0', '--trace=off', '--reporter=dot', ...options], {
  stdio: 'inherit',
  env: { ...process.env, JOURNEY_MODE: mode },
})

/** @type {Found[]} */
const found = readFileSync(`${folder}/records.jsonl`, 'utf8')
  .split('\n')
  .filter(Boolean)
  .map((line) => JSON.parse(line))
  .map((one) => ({ ...one, messages: one.messages.length ? one.messages : [''] })) // silence is accepted like a text
  .sort((a, b) => (a.endpoint < b.endpoint ? -1 : 1))

/** @type {Record<string, string[]>} */
const accepted = existsSync(acceptedFile) ? JSON.parse(readFileSync(acceptedFile, 'utf8')) : {}

/** @param {Found} one */
const isAccepted = ({ endpoint, messages }) => messages.every((text) => accepted[endpoint]?.includes(text))
const fresh = found.filter((one) => !isAccepted(one))

/** @param {Found[]} rows */
const tableOf = (rows) =>
  ['', '| Endpoint | What the app said | Journey |', '| --- | --- | --- |']
    .concat(rows.map(({ endpoint, messages, journey }) => `| ${endpoint} | ${messages.join(' / ')} | ${journey} |`))
    .join('\n')

const speaksOfFailure = (/** @type {string} */ text) =>
  /失敗|再試|錯誤|異常|稍[後候]|無法|重新/.test(text) && !text.includes('可能已')

const endpoints = new Set(found.map(({ endpoint }) => endpoint))
const failures = new Set(found.filter(({ messages }) => messages.some(speaksOfFailure)).map(({ endpoint }) => endpoint))

console.log(tableOf(found.filter(isAccepted)))
if (fresh.length) console.log(`\nNot accepted yet:\n${tableOf(fresh)}`)
console.log(`\n${endpoints.size} endpoints; after ${failures.size} of them the app spoke of a failure`)

if (values.includes('--accept')) {
  for (const { endpoint, messages } of fresh)
    accepted[endpoint] = [...new Set([...(accepted[endpoint] ?? []), ...messages])].sort()
  const sorted = Object.fromEntries(Object.entries(accepted).sort(([a], [b]) => (a < b ? -1 : 1)))
  writeFileSync(acceptedFile, await format(JSON.stringify(sorted), { parser: 'json' }))
} else if (fresh.length || status) process.exitCode = 1
