import { storeText } from '@/base/storage'
import { deviceUpdateUserLoginDate } from '../endpoints/devices'

const key = 'lastUpdateDate'

/** Tells the back end that this phone is in use: once a day at most, or whenever it is `forced`. */
export async function updateLoginDate({ forced = false } = {}) {
  const today = new Date().toISOString().slice(0, 10)
  if (!forced && localStorage.getItem(key) === today) return
  await deviceUpdateUserLoginDate().catch(() => undefined)
  storeText(key, today)
}
