// Builds the app and hands it to the Android or iOS project. Capacitor's command line needs a newer Node.js than the rest
// of Dovrin, so npx fetches both.
import { execSync } from 'node:child_process'
import { readFileSync, writeFileSync } from 'node:fs'

const packages = ['node@22.24.0', '@capacitor/cli@8.6.2']
const platform = process.argv[2]

/** The iOS project can't read package.json or the build's settings, as the Android project does. */
function writeIosSettings() {
  const { version } = JSON.parse(readFileSync('package.json', 'utf8'))
  const { VITE_GOOGLE_IOS_CLIENT, VITE_FACEBOOK_APP, VITE_FACEBOOK_CLIENT_TOKEN } = process.env
  const settings = {
    MARKETING_VERSION: version,
    CURRENT_PROJECT_VERSION: version,
    GOOGLE_URL_SCHEME: VITE_GOOGLE_IOS_CLIENT?.split('.').reverse().join('.'),
    FACEBOOK_APP: VITE_FACEBOOK_APP,
    FACEBOOK_CLIENT_TOKEN: VITE_FACEBOOK_CLIENT_TOKEN,
  }
  const lines = Object.entries(settings).map(([name, value = '']) => `${name} = ${value}\n`)
  writeFileSync('ios/generated.xcconfig', lines.join(''))
}

/** @param {string} command */
const run = (command) => execSync(command, { stdio: 'inherit' })

run('npx vite build')
if (platform === 'ios') writeIosSettings()
run(`npx --yes --loglevel=error ${packages.map((name) => `--package=${name}`).join(' ')} -- cap sync ${platform}`)
