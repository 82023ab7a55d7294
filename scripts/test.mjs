import { exec } from 'node:child_process'
import { readFile, rm } from 'node:fs/promises'
import { constants, setPriority } from 'node:os'
import { needChromium } from './chromium.mjs'

const reports = '.cache/reports'
let passed = 0
let failed = 0

/**
 * @param {string} command
 * @param {number} [priority]
 * @param {NodeJS.ProcessEnv} [env]
 */
const run = (command, priority, env) =>
  new Promise((resolve, reject) => {
    const { pid } = exec(command, { maxBuffer: Infinity, env }, (error, stdout, stderr) => {
      if (error) reject(new Error(stdout + stderr || error.message))
      else resolve(stdout)
    })
    if (pid && priority) setPriority(pid, priority)
  })

/**
 * @param {string} name
 * @param {string | (() => Promise<unknown>)} work
 */
async function step(name, work) {
  const start = performance.now()
  const problem = await (typeof work === 'string' ? run(work) : work()).then(
    () => '',
    (/** @type {unknown} */ error) => String(error instanceof Error ? error.message : error),
  )
  const seconds = ((performance.now() - start) / 1000).toFixed(1)
  console.log(`${problem ? '✗' : '✓'} ${name.padEnd(14)}${seconds.padStart(6)} s`)
  if (problem) {
    process.exitCode = 1
    console.log(`\n${problem.trim()}\n`)
  }
  return !problem
}

/** @param {string} name */
const readReport = async (name) => JSON.parse(await readFile(`${reports}/${name}.json`, 'utf8').catch(() => '{}'))

/**
 * A run that broke before or beside its tests counts as one failed test.
 * @param {boolean} succeeded
 */
function count(succeeded, passedTests = 0, failedTests = 0) {
  passed += passedTests
  failed += failedTests || (succeeded ? 0 : 1)
}

async function unitTests() {
  const succeeded = await step(
    'unit tests',
    `vitest run --reporter=default --reporter=json --outputFile=${reports}/unit.json`,
  )
  const { numPassedTests, numFailedTests } = await readReport('unit')
  count(succeeded, numPassedTests, numFailedTests)
}

/** @param {Promise<boolean>} browser */
async function journeys(browser) {
  if (!(await browser)) return count(false)
  process.env.PLAYWRIGHT_JSON_OUTPUT_FILE = `${reports}/journeys.json`
  const succeeded = await step('journeys', 'playwright test --reporter=list,json')
  const { stats = {} } = await readReport('journeys')
  if (stats.flaky) {
    console.log(`  ${stats.flaky} of the journeys needed a second try`)
    count(true, stats.flaky)
  }
  count(succeeded, stats.expected, stats.unexpected)
}

/** With more room for new objects, the static checks collect garbage less often. */
const roomyMemory = { NODE_OPTIONS: '--max-semi-space-size=64', ...process.env }

/**
 * A static check runs at low priority, so that the journeys beside it don't time out.
 * @param {string} name
 * @param {string} command
 */
const check = (name, command) => step(name, () => run(command, constants.priority.PRIORITY_LOW, roomyMemory))

await rm(reports, { recursive: true, force: true })
const browser = step('Chromium', needChromium)
await unitTests() // alone: some wait for things to happen, and would give up on a busy machine
await Promise.all([
  check('format', 'prettier --check .'),
  check('lint', 'eslint . --max-warnings 0'),
  check('types', 'vue-tsc'),
  check('types of tools', 'vue-tsc -p tsconfig.node.json'),
  check('unused code', 'knip'),
  journeys(browser),
])
console.log(`\n${passed} passed, ${failed} failed`)
