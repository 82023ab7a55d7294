/*
 * Packs log lines, errors, keys and the user's id into the objects that the `CrashLog` plugin
 * takes. In development, `ownPlugin` also gets an implementation that prints them to the console.
 */
import { ownPlugin, worked } from './platform'

interface CrashLogPlugin {
  write(entry: { line: string }): Promise<void>
  recordError(error: { name: string; message: string }): Promise<void>
  setKey(key: { name: string; value: string }): Promise<void>
  setUserId(user: { id: string }): Promise<void>
}

/**
 * Prints the values without their names: `{ name: 'a', value: 'b' }` gives "[crash log] a b".
 */
const print = (entry: object) => {
  console.debug('[crash log]', ...Object.values<string>({ ...entry }))
}
const developerConsole = { write: print, recordError: print, setKey: print, setUserId: print }

const CrashLog = ownPlugin<CrashLogPlugin>('CrashLog', import.meta.env.DEV ? developerConsole : undefined)

export const crashLog = {
  write: (line: string) => worked(CrashLog.write({ line })),
  recordError: (name: string, message: string) => worked(CrashLog.recordError({ name, message })),
  setKey: (name: string, value: string) => worked(CrashLog.setKey({ name, value })),
  setUserId: (id: string) => worked(CrashLog.setUserId({ id })),
}
