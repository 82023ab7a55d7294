/*
 * Turns two timestamps into a text of days, hours, minutes and seconds, leaving out days and
 * seconds unless they are above zero.
 */
import { chargingTime, twoDigits } from '../../amounts'
import { t } from '../texts'

/** "1日 1時 01分 01秒"; undefined while one of the times is missing. */
export function calculateAndFormatDuration(from?: string | null, to?: string | null) {
  const total = Math.trunc((chargingTime(to) - chargingTime(from)) / 1000)
  if (!Number.isFinite(total)) return undefined
  // For 90,061 seconds: 1 day, then the 3,661 left give 1 hour, 1 minute and 1 second.
  const [days, hours] = [Math.floor(total / 86_400), Math.floor((total % 86_400) / 3600)]
  const [minutes, seconds] = [Math.floor((total % 3600) / 60), total % 60]
  return [
    days > 0 && `${days}${t('ChargingRecordInfo.Day')}`,
    `${hours || '00'}${t('ChargingRecordInfo.Hour')}`,
    `${twoDigits(minutes)}${t('ChargingRecordInfo.Minute')}`,
    seconds > 0 && `${twoDigits(seconds)}${t('ChargingRecordInfo.Second')}`,
  ]
    .filter(Boolean)
    .join(' ')
}
