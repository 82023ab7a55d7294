import { ownPlugin, succeeded } from '../platform'

interface CrashLogPlugin {
  write(entry: { line: string }): Promise<void>
  recordError(error: { name: string; message: string }): Promise<void>
  setKey(key: { name: string; value: string }): Promise<void>
  setUserId(user: { id: string }): Promise<void>
}

const print = (entry: object) => {
  console.debug('[crash log]', ...Object.values<string>({ ...entry }))
}
const developerConsole = { write: print, recordError: print, setKey: print, setUserId: print }

const CrashLog = ownPlugin<CrashLogPlugin>('CrashLog', import.meta.env.DEV ? developerConsole : undefined)

export const crashLog = {
  write: (line: string) => succeeded(CrashLog.write({ line })),
  recordError: (name: string, message: string) => succeeded(CrashLog.recordError({ name, message })),
  setKey: (name: string, value: string) => succeeded(CrashLog.setKey({ name, value })),
  setUserId: (id: string) => succeeded(CrashLog.setUserId({ id })),
}
