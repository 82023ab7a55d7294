import { storeText } from '@/base/storage'
import { deviceUpdateUserLoginDate } from '../endpoints/devices'

const key = 'lastUpdateDate'

/** Reports this device as active: at most once a day, unless `forced`. */
export async function updateLoginDate({ forced = false } = {}) {
  const today = new Date().toISOString().slice(0, 10)
  if (!forced && localStorage.getItem(key) === today) return
  await deviceUpdateUserLoginDate().catch(() => undefined)
  storeText(key, today)
}
