import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import type { Area } from './area.ts'

const folder = join(import.meta.dirname, 'areas')

async function load(file: string) {
  const module = (await import(/* @vite-ignore */ pathToFileURL(join(folder, file)).href)) as { default: Area }
  return module.default
}

const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.area.ts'))

/** Every area, in the order of the file names. An area must not import a module that imports this one: it would hang. */
export const areas: Area[] = []
for (const file of files.sort()) areas.push(await load(file))
