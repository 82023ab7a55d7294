import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { isRecord } from './fields.ts'
import type { State } from './state.ts'
import type { Token } from './tokens.ts'
import type { Device } from './world/devices.ts'

/** Counts up whenever devices or tokens change their fields: what an older sandbox kept is then forgotten. */
const form = 1

const mostDevices = 10

interface Remembered {
  form: typeof form
  devices: Device[]
  tokens: Token[]
}

const isRemembered = (value: unknown): value is Remembered => isRecord(value) && value.form === form

function read(file: string) {
  try {
    const value: unknown = JSON.parse(readFileSync(file, 'utf8'))
    return isRemembered(value) ? value : undefined
  } catch {
    return undefined
  }
}

/** Keeps phones and tokens in a file, so that a restart of the sandbox doesn't sign running apps out. */
export function openMemory(file: string, { world, tokens }: State) {
  const remembered = read(file)
  if (remembered) {
    world.devices = remembered.devices.slice(-mostDevices)
    tokens.issued = remembered.tokens
  }
  let written = ''
  return (state: State) => {
    const text = JSON.stringify({
      form,
      devices: state.world.devices,
      tokens: state.tokens.issued,
    } satisfies Remembered)
    if (text === written) return
    mkdirSync(dirname(file), { recursive: true })
    writeFileSync(file, text)
    written = text
  }
}
