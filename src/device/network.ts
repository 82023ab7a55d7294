import { Network } from '@capacitor/network'

let online = navigator.onLine
let onChange: (online: boolean) => void = () => {}

function update(connected: boolean) {
  if (connected === online) return
  online = connected
  onChange(online)
}

/** Reads the state again: changes while the app is in the background may raise no event. */
export const checkNetwork = () => Network.getStatus().then(({ connected }) => update(connected))

export const isOnline = () => online

/** Calls the handler at each change from now on. Call it after the first paint: the plugin loads a script of its own. */
export function followNetwork(handler: typeof onChange) {
  onChange = handler
  void checkNetwork()
  void Network.addListener('networkStatusChange', ({ connected }) => update(connected))
}
