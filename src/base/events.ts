/** What lower layers tell the layers above them, which they can't import. */
type AppEvent =
  /** The member's token could not be renewed. */
  | 'memberTokenRefreshFailed'
  /** A call needs this phone's code, and the phone has none yet. */
  | 'deviceCodeMissing'

const handlers = new Map<AppEvent, Set<() => void>>()

export function onAppEvent(name: AppEvent, handler: () => void) {
  const known = handlers.get(name) ?? new Set()
  handlers.set(name, known.add(handler))
  return () => known.delete(handler)
}

export const raiseAppEvent = (name: AppEvent) => handlers.get(name)?.forEach((handler) => handler())
