/** Events by which lower layers notify higher ones, which they may not import. */
type AppEvent =
  /** Refreshing the member's token failed, but may work later. */
  | 'memberTokenRefreshFailed'
  /** The session is about to be closed, and what belongs to the member to be dropped. */
  | 'sessionExpiring'
  /** The host no longer accepts the member's session, which has been closed. */
  | 'sessionExpired'
  /** Somebody else signs in, and the homes of the member whose session had expired have been taken off this phone. */
  | 'homesTakenOff'
  /** A request needs the device code, but the device isn't registered yet. */
  | 'deviceCodeMissing'
  /** The host doesn't know the device code. */
  | 'deviceCodeUnknown'
  /** The device has a code now, or got none. */
  | 'registrationEnded'
  /** The booking of a home service has ended or starts over. */
  | 'serviceDataCleared'

const handlers = new Map<AppEvent, Set<() => void>>()

export function onAppEvent(name: AppEvent, handler: () => void) {
  const known = handlers.get(name) ?? new Set()
  handlers.set(name, known.add(handler))
  return () => known.delete(handler)
}

/** Returns whether anybody listens. */
export function raiseAppEvent(name: AppEvent) {
  const listening = [...(handlers.get(name) ?? [])]
  for (const handler of listening) handler()
  return listening.length > 0
}

export const nextAppEvent = (name: AppEvent) =>
  new Promise<void>((resolve) => {
    const stop = onAppEvent(name, () => {
      stop()
      resolve()
    })
  })
