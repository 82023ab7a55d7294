import { crashLog } from '@/device/vendors/crashLog'

/** Keys whose values are masked in the log, with the short name that some of them are logged under. */
const shortNames: Record<string, string> = {
  authorizationtoken: 'A**',
  password: 'p**',
  registrationid: 'r**',
  token: 't**',
}
const secretKey = String.raw`[\w-]*token|[\w-]*password[\w-]*|registrationId|DeviceCode|HarvoAuth|Authorization|Jwt|[\w-]*Pin`

// JSON can be nested in a JSON string: a value's quotes are then escaped with as many backslashes as its key's.
const secretField = new RegExp(
  String.raw`(\\*)"(${secretKey})\1"(\s*:\s*)(?:\1"(?:[^"\\]|(?!\1")\\+"?)*(?:\1")?|[\d.]+)`,
  'gi',
)

const mask = (text: string) =>
  text.replace(secretField, (_field, _quote, key: string) => `"${shortNames[key.toLowerCase()] ?? key}":"..."`)

function textOf(value: unknown): string {
  try {
    const content: unknown = typeof value === 'function' ? (value as () => unknown)() : value
    if (content instanceof Error) return JSON.stringify(Object.assign({}, content, { message: content.message }))
    return typeof content === 'object' && content ? JSON.stringify(content) : String(content)
  } catch (error) {
    return `[Some value cannot be logged. Error: ${error instanceof Error ? error.message : String(error)}]`
  }
}

/** Formats a value as one line, with credentials masked. */
export const maskedText = (value: unknown) => mask(textOf(value))

/** Writes one line to the crash log, with credentials masked. */
export function logCrashMessage(...values: unknown[]) {
  void crashLog.write(values.map(maskedText).join(' '))
}

export function recordCrashError(message: string, details: unknown, name = 'memberRegister_Error') {
  logCrashMessage(details)
  void crashLog.recordError(name, mask(message))
}

/** Sends uncaught errors to the crash log, and notes scripts and style sheets that fail to load. */
export function reportUncaught() {
  function onError({ target, message, error }: ErrorEvent) {
    if (target instanceof HTMLScriptElement) logCrashMessage('[load failed]', target.src)
    else if (target instanceof HTMLLinkElement) logCrashMessage('[load failed]', target.href)
    else if (!(target instanceof Element)) recordCrashError(message, error, 'uncaught')
  }
  window.addEventListener('error', onError, true) // load errors don't bubble
  window.addEventListener('unhandledrejection', ({ reason }) => recordCrashError(String(reason), reason, 'uncaught'))
}
