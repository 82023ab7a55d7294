// Runs before any package is there, on old versions of Node.js too: no packages, no new syntax.
import { spawnSync } from 'node:child_process'
import { accessSync, constants, readFileSync, statSync } from 'node:fs'

/** @param {string} sentence */
function stop(sentence) {
  console.error(`\n${sentence}\n`)
  process.exit(1)
}

/** @param {string} command */
const npm = (command) => spawnSync(`npm ${command}`, { shell: true, encoding: 'utf8' })

/** @param {string} path */
function writtenAt(path) {
  try {
    return statSync(path).mtimeMs
  } catch {
    // A missing file counts as 0, so without node_modules the lock file is newer and the install
    // runs.
    return 0
  }
}

/** @param {string} range Like "^20.19.0 || >=24". */
function runsOn(range) {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  return range.split(' || ').some((part) => {
    const [lowest = 0, lowestMinor = 0] = part
      .replace(/[^\d.]/g, '')
      .split('.')
      .map(Number)
    // In the same major only the minor decides: for "^20.19.0", 20.18 fails and 20.19 passes,
    // whatever the patch.
    if (major === lowest) return minor >= lowestMinor
    // Only ">=" admits later majors: 25 fits ">=24", but 21 doesn't fit "^20.19.0".
    return part.startsWith('>=') && major > lowest
  })
}

const { engines } = JSON.parse(readFileSync('package.json', 'utf8'))
if (!runsOn(engines.node))
  stop(`Dovrin can't run on Node.js ${process.versions.node}: please install its newest long-term version.`)

/**
 * npm writes this file when it installs, so its time stands for the last install.
 */
const installed = writtenAt('node_modules/.package-lock.json')
try {
  accessSync('.', constants.W_OK)
  if (installed) accessSync('node_modules', constants.W_OK)
} catch {
  stop(`You may not write to ${process.cwd()}: please use a copy of Dovrin that is your own.`)
}

if (installed < writtenAt('package-lock.json')) {
  console.log('Installing the packages, which takes a minute the first time …')
  const registry = npm('ping --fetch-retries=0')
  // Only connection errors stop here; after another failure of the ping, `npm ci` still gets its
  // try.
  if (/code (E[A-Z]*NOTFOUND|ECONN|EAI_AGAIN|ETIMEDOUT|E[A-Z]+UNREACH)/.test(registry.stderr))
    stop("The packages can't be installed because npm doesn't reach its registry: please check the connection.")
  const packages = npm('ci --prefer-offline --loglevel=error')
  // The status is null when a signal ended the command, which counts as a failure too.
  if (packages.status !== 0) stop(`The packages can't be installed. npm says:\n${packages.stderr}`)
}
