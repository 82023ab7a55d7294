/*
 * Works out the names and methods of the installed Capacitor plugins without building a native
 * app. readPluginHeaders picks the dependencies whose package.json has a capacitor entry, joins
 * their native sources for one platform, and runs that platform's patterns over the text.
 */
import { readdirSync, readFileSync } from 'node:fs'
import packageJson from '../../package.json' with { type: 'json' }

export type Platform = 'android' | 'ios'

/**
 * Without rtype, a method returns nothing to its caller, as with addListener.
 */
interface Method {
  name: string
  rtype?: string
}

/** How plugins declare their name and methods to Capacitor. */
const declarations = {
  android: {
    name: /@CapacitorPlugin\(\s*name = "(?<name>\w+)"/,
    method: /@PluginMethod\b(\(.*RETURN_(?<returns>\w+)\))?[^(]*?(void|fun) (?<name>\w+)\(/g,
  },
  ios: {
    name: /(jsName = |CAP_PLUGIN\(\w+, )"(?<name>\w+)"/,
    method: /(name: "|#selector\(|CAP_PLUGIN_METHOD\()(?<name>\w+).*CAPPluginReturn(?<returns>\w+)/g,
  },
}

/** Methods that Capacitor adds to every plugin. */
const commonMethods: Method[] = [
  { name: 'addListener' },
  { name: 'removeListener' },
  { name: 'removeAllListeners', rtype: 'promise' },
  { name: 'checkPermissions', rtype: 'promise' },
  { name: 'requestPermissions', rtype: 'promise' },
]

function readSources(folder: string) {
  // Throws if the folder is missing, so each plugin found needs sources for the platform asked
  // for.
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  const sources = files.filter((file) => /\.(java|kt|swift|m)$/.test(file))
  return sources.map((file) => readFileSync(`${folder}/${file}`, 'utf8')).join('\n')
}

/** What Capacitor tells the app about the installed plugins, read from their native sources. */
export function readPluginHeaders(platform: Platform) {
  const { name, method } = declarations[platform]
  const sources = Object.keys(packageJson.dependencies)
    .filter((library) => readFileSync(`node_modules/${library}/package.json`, 'utf8').includes('"capacitor": {'))
    .map((library) => readSources(`node_modules/${library}/${platform}`))
  return sources.map((source) => ({
    name: name.exec(source)?.groups?.name ?? '',
    methods: [
      ...commonMethods,
      ...Array.from(source.matchAll(method), ({ groups = {} }): Method => {
        // RETURN_CALLBACK gives 'callback'. An Android method that names no return type counts as
        // 'promise', and RETURN_NONE leads to a header without rtype.
        const rtype = (groups.returns ?? 'promise').toLowerCase()
        return rtype === 'none' ? { name: groups.name ?? '' } : { name: groups.name ?? '', rtype }
      }),
    ],
  }))
}
