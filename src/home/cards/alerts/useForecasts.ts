import { onScopeDispose, watch } from 'vue'
import { listOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import { createRetry } from '@/base/retry'
import { storePlain } from '@/base/storage'
import { disasterForecastForecasts } from '@/backend/endpoints/alerts'
import { type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { useNow } from '@/shell/page/useNow'
import { hidingType, isHidden, validEntries, type ForecastEntry } from './forecasts'
import { t } from './texts'

const storageKey = 'disasterAlert'

const timeToList = 10_000

const readEntries = () => validEntries(localStorage.getItem(storageKey), Date.now())

const isFor = (comId: Id) => (entry: ForecastEntry) => String(entry.communityId) === String(comId)

/** Replaces a community's stored entry, and drops the expired ones. */
function storeEntry(comId: Id, entry: ForecastEntry | null) {
  const others = readEntries().filter((other) => !isFor(comId)(other))
  storePlain(storageKey, entry ? [...others, entry] : others)
}

/**
 * The disaster forecasts of the default community. `load` shows the stored ones until the host has answered: a warning may
 * have come since, by a push that this phone has never received.
 */
export function useForecasts() {
  const store = useAppStore()

  const storedEntry = () => readEntries().find(isFor(store.defaultCommunity?.id ?? ''))

  async function read(isReload: boolean) {
    const comId = store.defaultCommunity?.id
    const stored = storedEntry()
    if (!comId || !store.loginStatus || (stored && !isReload)) return stored ?? null
    const fresh = (await disasterForecastForecasts(comId)).Data
    const former = readEntries().find(isFor(comId)) // the user may have dismissed one meanwhile
    const forecasts = listOf(fresh?.forecasts).map((forecast) => ({ ...forecast, hide: isHidden(forecast, former) }))
    const entry = fresh ? { ...fresh, forecasts } : null
    storeEntry(comId, entry)
    return entry
  }

  const request = useLoad(read, null, { immediate: false, key: () => store.defaultCommunity?.id })
  const { data: entry, waiting, reload } = request

  async function load() {
    const isStored = Boolean(storedEntry())
    await request.load()
    if (isStored) await reload()
  }

  /** The host may hear of a warning later than the phone. */
  function loadPushed() {
    void reload()
    setTimeout(() => void reload(), timeToList)
  }

  const retry = createRetry(reload)
  watch(request.failure, (failure) => failure && retry.later())
  watch(entry, retry.end)
  onScopeDispose(retry.end)

  // The home page may stay open for hours.
  const now = useNow()
  watch(
    () => timeOf(entry.value?.expiredTime) <= now.value,
    (isOver) => isOver && load(),
  )

  function hide(type: string) {
    if (!entry.value) return
    entry.value = hidingType(entry.value, type)
    storeEntry(entry.value.communityId, entry.value)
    $showToast(t('BAAlert.DisasterHideToast'))
  }

  return { entry, waiting, load, reload, loadPushed, hide }
}
