import { ownPlugin } from './platform'

interface SimInfo {
  /** Mobile country code and mobile network code; empty without a SIM. */
  mcc: string
  mnc: string
  /** The codes can only be read after the user grants a permission. */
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
