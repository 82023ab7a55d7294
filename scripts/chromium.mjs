import { exec } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { promisify } from 'node:util'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']
const install = 'apt-get update && apt-get install -y --no-install-recommends chromium fonts-noto-cjk'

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

/** Finds Chromium or, as root on a system with apt-get, installs it together with a Chinese font. */
export async function needChromium() {
  if (!findChromium() && !process.env.CHROMIUM_PATH && process.getuid?.() === 0)
    await promisify(exec)(install, { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }).catch(() => {})
  const path = findChromium()
  if (path) return path
  throw new Error('Please install Chromium (on Debian: apt-get install chromium), or set CHROMIUM_PATH to its program.')
}
