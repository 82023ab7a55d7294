import { listOf } from '@/base/data'
import { phoneTimeOf } from '@/base/dates'
import { appGetSystemMaintenance, type SystemMaintenanceEntry } from '@/backend/endpoints/devices'
import { useAppStore } from '@/backend/store/appStore'

/** During a maintenance, check every 10 minutes: it may end early, and setTimeout overflows after 24 days. */
const longestPause = 600_000

const isInForce = (entry: SystemMaintenanceEntry) =>
  phoneTimeOf(entry.StartTime) <= Date.now() && Date.now() < phoneTimeOf(entry.EndTime)

let timer: ReturnType<typeof setTimeout>

// Request counter, for ignoring stale responses.
let asked = 0
let newestAnswer = 0

/** Blocks the app while the service is under maintenance, and unblocks it afterwards. */
export async function systemMaintenanceCheck() {
  const store = useAppStore()
  const request = ++asked
  const answer = await appGetSystemMaintenance().catch(() => null)
  if (request < newestAnswer) return
  const announced = answer?.Data?.SystemMaintenances
  if (announced !== undefined) newestAnswer = request
  // If the request fails, the current maintenance stays in effect until its end time.
  const [info = null] = listOf(announced === undefined ? [store.systemMaintenance.info] : announced)
    .filter(isInForce)
    .sort((a, b) => phoneTimeOf(a.StartTime) - phoneTimeOf(b.StartTime))
  store.systemMaintenance = { open: info !== null, info }
  clearTimeout(timer)
  if (!info) return
  const pause = Math.min(phoneTimeOf(info.EndTime) - Date.now(), longestPause)
  timer = setTimeout(() => void systemMaintenanceCheck(), pause)
}
