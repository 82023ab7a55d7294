import { Network } from '@capacitor/network'

const handlers = new Set<(online: boolean) => void>()
let online = navigator.onLine

function update(connected: boolean) {
  if (connected === online) return
  online = connected
  for (const handler of [...handlers]) handler(online)
}

/** Reads the state again: changes while the app is in the background may raise no event. */
export const checkNetwork = () => Network.getStatus().then(({ connected }) => update(connected))

void checkNetwork()
void Network.addListener('networkStatusChange', ({ connected }) => update(connected))

export const isOnline = () => online

export function onNetworkChange(handler: (online: boolean) => void): () => void {
  handlers.add(handler)
  return () => handlers.delete(handler)
}
