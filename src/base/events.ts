/** What lower layers tell the layers above them, which they can't import. */
interface AppEvents {
  /** The member's token could not be renewed. */
  memberTokenRefreshFailed: void
}

const handlers = new Map<keyof AppEvents, Set<() => void>>()

export function onAppEvent(name: keyof AppEvents, handler: () => void) {
  const known = handlers.get(name) ?? new Set()
  handlers.set(name, known.add(handler))
  return () => known.delete(handler)
}

export const raiseAppEvent = (name: keyof AppEvents) => handlers.get(name)?.forEach((handler) => handler())
