import { $mathRandom, recordsOf } from '@/base/data'
import { formatDate, startOfDay, timeOf } from '@/base/dates'
import { parseRecord } from '@/base/storage'
import type { Ad, AdModal, AdModalStatus } from '@/backend/store/advertising'

/** Notices with a sort number come first; the others follow in random order. */
export const orderNotices = (notices: Ad[], random = $mathRandom) =>
  notices
    .map((notice) => ({ notice, sort: Number(notice.Additional?.DynamicData?.Sort) || Infinity, lot: random() }))
    .sort((a, b) => a.sort - b.sort || a.lot - b.lot)
    .map(({ notice }) => notice)

/** Reads the stored record of closed popups, without the ads that have ended. */
export function parseAdModalStatus(text: string | null, now: number): AdModalStatus {
  const { hideExpirationDate, closeAdIds } = parseRecord<Partial<AdModalStatus>>(text) ?? {}
  return {
    hideExpirationDate: typeof hideExpirationDate === 'string' ? hideExpirationDate : null,
    closeAdIds: recordsOf(closeAdIds).filter(({ endDate }) => typeof endDate === 'string' && timeOf(endDate) > now),
  }
}

const byPriority = (a: AdModal, b: AdModal) =>
  Number(Boolean(b.isTop)) - Number(Boolean(a.isTop)) ||
  (a.isTop ? timeOf(b.startDate) - timeOf(a.startDate) : 0) ||
  String(b.componentId).localeCompare(String(a.componentId), 'en', { numeric: true })

/** The popup to show now, if any: pinned ones first, the latest start first; then the highest id. */
export function chooseAdModal(ads: AdModal[], { hideExpirationDate, closeAdIds }: AdModalStatus, now: number) {
  if (now < timeOf(hideExpirationDate)) return undefined
  return ads.filter((ad) => !closeAdIds.some(({ id }) => String(id) === String(ad.componentId))).sort(byPriority)[0]
}

/** Closing hides all popups until tomorrow; `answered`, an ad closed by one of its buttons, never shows again. */
export function afterClosing({ closeAdIds }: AdModalStatus, now: number, answered?: AdModal): AdModalStatus {
  return {
    hideExpirationDate: formatDate(startOfDay(now, 1), 'YYYY/MM/DD'),
    closeAdIds: answered ? [...closeAdIds, { id: answered.componentId, endDate: answered.endDate }] : closeAdIds,
  }
}
