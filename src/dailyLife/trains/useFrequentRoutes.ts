/*
 * Keeps the member's saved trips in step with the account, which stores them under one settings
 * type. Loading replaces the shared list with the account's answer, while adding and removing read
 * the list afresh, change one trip, write the whole list back and then show that same list.
 * Callers get trips instead of the account's station pairs, through a computed that follows the
 * shared ref.
 */
import { computed, watch } from 'vue'
import { accountGetPersonalFrequentlyUsed, accountSetPersonalFrequentlyUsed } from '@/backend/endpoints/account'
import { listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { memberRef } from '@/backend/store/state'
import { $showToast } from '@/shell/dialogs/dialogs'
import { oneTap, useAction } from '@/shell/page/useAction'
import { onReloadPages, useLatestRequest } from '@/shell/page/useLoad'
import { t } from './texts'
import { isSameTrip, type Trip } from './timetable'

interface FrequentRoute {
  DepartureStation: string
  ArrivalStation: string
}

const settingsType = 'Zoduzavo_TrainTime'

const readRoutes = async () => listFrom(await accountGetPersonalFrequentlyUsed<FrequentRoute>(settingsType))

const tripOf = (route: FrequentRoute): Trip => ({
  departure: route.DepartureStation,
  arrival: route.ArrivalStation,
})

/** The member's saved routes, which the search page and the results page share. */
const routes = memberRef<FrequentRoute[]>([])

export function useFrequentRoutes() {
  const store = useAppStore()
  const { waiting, failure, send, cancel } = useLatestRequest()

  const load = () => (store.loginStatus ? send(readRoutes, (list) => (routes.value = list)) : cancel())
  // Runs only when the login status changes, not on setup.
  watch(() => store.loginStatus, load)
  onReloadPages(load)

  /** The account takes only the whole list, so it is read first: saving a stale or unloaded one would erase routes. */
  async function save(trip: Trip, isKept: boolean) {
    // Also drops the trip when adding, so a duplicate can't arise: adding A→B to [A→B, C→D] gives
    // [C→D, A→B].
    const others = (await readRoutes()).filter((route) => !isSameTrip(tripOf(route), trip))
    const list = isKept ? [...others, { DepartureStation: trip.departure, ArrivalStation: trip.arrival }] : others
    await accountSetPersonalFrequentlyUsed(settingsType, list)
    // Any load still pending may carry the list from before this write.
    cancel()
    routes.value = list
    return () => $showToast(t(isKept ? 'TrainTimeResult.CommonUseAddSuccess' : 'TrainTime.CommonUseSuccessCancel'))
  }

  const options = { ...oneTap, spinner: true }
  const { run: add, busy } = useAction((trip: Trip) => save(trip, true), {
    ...options,
    errors: { default: () => $showToast(t('TrainTimeResult.CommonUseAddFail')) },
  })
  // Shares the busy flag of add, since two interleaved saves would each write a whole list and
  // lose the other's change.
  const { run: remove } = useAction((trip: Trip) => save(trip, false), {
    ...options,
    busy,
    errors: { default: () => $showToast(t('TrainTime.CommonUseFailCancel')) },
  })

  return { commonUseList: computed(() => routes.value.map(tripOf)), waiting, failure, load, add, remove }
}
