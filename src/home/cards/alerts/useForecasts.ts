import { watch } from 'vue'
import { listOf } from '@/base/data'
import { timeOf } from '@/base/formats'
import { storePlain } from '@/base/storage'
import { disasterForecastForecasts } from '@/backend/endpoints/alerts'
import { requireSuccess, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { useNow } from '@/shell/page/useNow'
import { hidingType, isHidden, validEntries, type ForecastEntry } from './forecasts'
import { t } from './texts'

const storageKey = 'disasterAlert'

const readEntries = () => validEntries(localStorage.getItem(storageKey), Date.now())

const isFor = (comId: Id) => (entry: ForecastEntry) => String(entry.communityId) === String(comId)

/** Replaces a community's stored entry, and drops the expired ones. */
function storeEntry(comId: Id, entry: ForecastEntry | null) {
  const others = readEntries().filter((other) => !isFor(comId)(other))
  storePlain(storageKey, entry ? [...others, entry] : others)
}

/** The disaster forecasts of the default community. `load` requests them only once they have expired, `reload` always. */
export function useForecasts() {
  const store = useAppStore()

  async function read(isReload: boolean) {
    const comId = store.defaultCommunity?.id
    if (!comId) return null
    const stored = readEntries().find(isFor(comId))
    if ((stored && !isReload) || !store.loginStatus) return stored ?? null
    const fresh = requireSuccess(await disasterForecastForecasts(comId))
    const forecasts = listOf(fresh?.forecasts).map((forecast) => ({ ...forecast, hide: isHidden(forecast, stored) }))
    const entry = fresh ? { ...fresh, forecasts } : null
    storeEntry(comId, entry)
    return entry
  }

  const {
    data: entry,
    waiting,
    load,
    reload,
  } = useLoad(read, null, { immediate: false, key: () => store.defaultCommunity?.id })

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

  return { entry, waiting, load, reload, hide }
}
