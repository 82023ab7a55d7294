import { exec } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { promisify } from 'node:util'

/** Starts a page several times faster than a full Chromium, which builds its own window for each test. */
const headlessShell = 'chromium-headless-shell'
const names = [headlessShell, 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** @param {string} path */
function isProgram(path) {
  try {
    accessSync(path, constants.X_OK)
    return true
  } catch {
    return false
  }
}

/** The browser that the setting CHROMIUM_PATH names, or else the first one on PATH. */
export function findChromium() {
  const { CHROMIUM_PATH, PATH = '' } = process.env
  const candidates = names.flatMap((name) => PATH.split(delimiter).map((folder) => join(folder, name)))
  return (CHROMIUM_PATH ? [CHROMIUM_PATH] : candidates).find(isProgram)
}

/**
 * Fails silently without apt-get or without such a package.
 * @param {string} browser
 */
const install = (browser) =>
  promisify(exec)(`apt-get update && apt-get install -y --no-install-recommends ${browser} fonts-noto-cjk`, {
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  }).catch(() => {})

/** Finds Chromium. As root on a system with apt-get, it first installs the headless shell and a Chinese font. */
export async function needChromium() {
  if (!process.env.CHROMIUM_PATH && process.getuid?.() === 0) {
    if (!findChromium()?.endsWith(headlessShell)) await install(headlessShell)
    if (!findChromium()) await install('chromium')
  }
  const path = findChromium()
  if (path) return path
  throw new Error(
    `Please install Chromium (on Debian: apt-get install ${headlessShell}), or set CHROMIUM_PATH to its program.`,
  )
}
