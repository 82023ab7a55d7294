/** Events by which lower layers notify higher ones, which they may not import. */
type AppEvent =
  /** Refreshing the member's token failed, but may work later. */
  | 'memberTokenRefreshFailed'
  /** The host no longer accepts the member's session, which has been closed. */
  | 'sessionExpired'
  /** A request needs the device code, but the device isn't registered yet. */
  | 'deviceCodeMissing'
  /** The booking of a home service has ended or starts over. */
  | 'serviceDataCleared'

const handlers = new Map<AppEvent, Set<() => void>>()

export function onAppEvent(name: AppEvent, handler: () => void) {
  const known = handlers.get(name) ?? new Set()
  handlers.set(name, known.add(handler))
  return () => known.delete(handler)
}

export const raiseAppEvent = (name: AppEvent) => handlers.get(name)?.forEach((handler) => handler())
