import { listOf } from '@/base/data'
import { formatDate, timeOf } from '@/base/dates'
import { messageNotificationList } from '@/backend/endpoints/communityTools'
import { dataOf } from '@/backend/http'
import { t } from './texts'

const MaxCount = 10

/** One page of the office's messages. The server mixes in other types, which count for the paging. */
export async function readMessages(ComId: string, Offset = 0) {
  const messages = listOf(dataOf(await messageNotificationList({ ComId, Offset, MaxCount })).Messages)
  return {
    items: messages.filter(({ MessageType }) => MessageType === 'CommunityPushNotification'),
    next: messages.length < MaxCount ? null : Offset + MaxCount,
  }
}

/** "Yesterday" is 24 to 48 hours ago, not the calendar day. */
export function messageAge(pushDate: string, now: number) {
  const minutes = Math.floor((now - timeOf(pushDate)) / 60_000)
  const hours = Math.floor(minutes / 60)
  if (minutes < 3) return t('Mymsg.Just')
  if (hours < 1) return `${minutes}${t('Mymsg.MinutesAgo')}`
  if (hours < 24) return `${hours}${t('Mymsg.HoursAgo')}`
  if (hours < 72) return t(hours < 48 ? 'Mymsg.Yesterday' : 'Mymsg.DayBeforeYesterday') + formatDate(pushDate, 'HH:mm')
  return formatDate(pushDate, 'YYYY/MM/DD HH:mm')
}
