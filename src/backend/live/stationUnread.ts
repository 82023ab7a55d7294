import { storePlain } from '@/base/storage'
import { apiRequest } from '../hosts'
import { dataOf } from '../http'
import { useAppStore } from '../store/appStore'

// The badge of the information station, which holds committee articles and quizzes.

const { device } = apiRequest

/** Checks for unread committee articles. Once true, the flag is cached until they are read. */
export async function committeeUnread() {
  const store = useAppStore()
  if (localStorage.getItem('informationStationUnread') === 'true') {
    store.informationStationUnread = true
    return
  }
  const { HasUnread } = dataOf(await device.get<{ HasUnread: boolean }>('/v3.23/Committee/Unread'))
  store.informationStationUnread = HasUnread
  storePlain('informationStationUnread', HasUnread)
}

/** Marks the information station as read. */
export async function quizRead() {
  await device.post('/v3.22/Quiz/Read', undefined, { retryable: true })
  storePlain('informationStationUnread', false)
  useAppStore().informationStationUnread = false
}
