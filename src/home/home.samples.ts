/*
 * Puts the stores into states that the home page has to handle, without going through the steps
 * that normally lead there.
 */
import { useAdvertisingStore } from '@/backend/store/advertising'
import { useAppStore } from '@/backend/store/appStore'

/** As after starting a charge on the charging station page. */
export function startedCharging() {
  useAppStore().setChargingCard(true)
  return undefined
}

/**
 * With no expiry date and no closed ids, no earlier dismissal is on record.
 */
export function adPopupNotClosedYet() {
  useAdvertisingStore().setAdModalStatus({ hideExpirationDate: null, closeAdIds: [] })
  return undefined
}

/**
 * Takes the first community that is not the default, or an empty id if there is none.
 */
export function switchedToSecondCommunity() {
  const store = useAppStore()
  store.setSelectedCommunity(store.comInfo?.find((entry) => !entry.default_community)?.id ?? '')
  return undefined
}
