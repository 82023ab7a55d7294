import { listOf } from '@/base/data'
import type { Service } from '@/backend/records/services'

const secondsInDay = 86_400

/** Within how many working days the vendor calls back; null if the service doesn't say. */
export function serviceResponseDays({ ProcessTimes }: Pick<Service, 'ProcessTimes'>) {
  const seconds = listOf(ProcessTimes).find(({ Type }) => Type === 'SlowestResponse')?.Seconds
  return seconds ? Math.ceil(seconds / secondsInDay) : null
}
