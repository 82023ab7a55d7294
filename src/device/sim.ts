import { ownPlugin } from './platform'

interface SimInfo {
  /** Of the country, and of the network; empty without a SIM. */
  mcc: string
  mnc: string
  /** The phone tells them only once the person allows it. */
  needsPermission?: boolean
}

interface SimPlugin {
  getInfo(): Promise<SimInfo>
  requestPermission(): Promise<{ isGranted: boolean }>
}

const Sim = ownPlugin<SimPlugin>('Sim')

export const getSimInfo = () => Sim.getInfo()

export const getSimReadPermission = (): Promise<boolean> =>
  Sim.requestPermission().then(
    ({ isGranted }) => isGranted,
    () => false,
  )
