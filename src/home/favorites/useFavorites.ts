/*
 * Holds the state of one favourites tab: the loaded items, the marks of those just removed, and
 * the actions on them. A single toggle changes the mark first and then saves, going back if that
 * fails, whereas removing the withdrawn items waits for the host and then shortens the list. The
 * marks hang on the item objects themselves, so they apply only to the list now loaded. Network
 * and login are checked before the actions that need them.
 */
import { computed, reactive, shallowReactive } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { askHost, errorCode, LostWrite, rethrow } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $disconnectionShowToast, $showAppReview, $showToast } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import type { Favorite, FavoriteSource } from './favoriteSources'
import { t } from './texts'

export type Favorites = ReturnType<typeof useFavorites>

/** One tab of the favourites. A removed item stays listed until the next load, so that it can be put back. */
export function useFavorites(source: FavoriteSource, onError: () => unknown) {
  const store = useAppStore()
  const log = (label: string) => void $firebaseLogEvent('favorites', `${source.name}&${label}`)

  const read = () =>
    source.read().catch((error: unknown) => {
      // A visitor is refused because of the missing login, which shows as an empty list. With a
      // login the same code remains a failure.
      if (errorCode(error) === 401000 && !store.loginStatus) return []
      throw error
    })
  const { data, ...loading } = useLoad<Favorite[] | null>(read, null, {
    immediate: false,
    key: () => store.loginStatus,
    onError,
  })
  const items = computed(() => data.value ?? [])
  const withdrawn = computed(() => items.value.filter(({ isWithdrawn }) => isWithdrawn))

  // Keyed by object, so a new load, which brings new objects, starts without marks. It is reactive
  // so that a view using isKept follows each change.
  const removed = shallowReactive(new WeakSet<Favorite>())
  const isKept = (item: Favorite) => !removed.has(item)
  // WeakSet.delete returns true if the item was marked; only otherwise is it added.
  const flip = (item: Favorite) => removed.delete(item) || removed.add(item)
  const tappedAt = new WeakMap<Favorite, number>()

  async function toggle(item: Favorite) {
    if (!store.onLineType) return $disconnectionShowToast()
    if (!store.loginStatus) return membershipConfirm()
    // What the tap asks for: true puts a removed item back.
    const keep = !isKept(item)
    // Taps within 500 ms of the last accepted one are ignored, and a withdrawn item cannot be put
    // back.
    if (Date.now() - (tappedAt.get(item) ?? 0) < 500 || (keep && item.isWithdrawn)) return
    flip(item)
    tappedAt.set(item, Date.now()) // a second tap would take it back
    if (!keep) log('從收藏移除')
    try {
      await item.save(keep)
    } catch (error) {
      // After a failure the user may try again at once.
      tappedAt.delete(item)
      // A lost write may have reached the host, so the mark is not turned back; which state holds
      // has to be checked by loading.
      if (error instanceof LostWrite) return reloadToCheck()
      $showToast(t(keep ? 'Favorites.AddFavorites' : 'Favorites.RemoveFavorites') + t('Favorites.Fail'))
      flip(item)
    }
  }

  const { run: removeWithdrawn } = useAction(
    async () => {
      if (!store.loginStatus) return () => membershipConfirm()
      log('移除所有失效項目')
      // Fixed before the first wait, so that the result is measured against the items it began
      // with.
      const batch = withdrawn.value
      const gone = new Set<string>()
      for (const item of batch)
        await askHost(item.save(false), { yes: () => gone.add(item.id), no: () => {}, unknown: rethrow })
      // Filters the current list, not the batch, so the items that are still valid stay.
      data.value = items.value.filter(({ id }) => !gone.has(id))
      // If 2 of 3 are gone, the toast combines the words for part, removal and failure; with none
      // gone, the word for part is left out.
      const isComplete = gone.size === batch.length
      const part = gone.size && !isComplete ? t('Favorites.Part') : ''
      return () =>
        $showToast(part + t('Favorites.RemoveFavorites') + t(isComplete ? 'Favorites.Success' : 'Favorites.Fail'))
    },
    { spinner: true },
  )

  function open(item: Favorite) {
    if (!store.onLineType) return $disconnectionShowToast()
    log(item.label)
    void $showAppReview()
    item.open()
  }

  function explore() {
    if (!store.onLineType) return $disconnectionShowToast()
    log('現在就去看看')
    source.explore()
  }

  // An empty items list may also mean that nothing has arrived yet, and this tells the two apart.
  const isLoaded = computed(() => data.value !== null)
  // The refs are unwrapped by reactive, so users read favorites.items without .value.
  return reactive({ ...loading, items, isLoaded, withdrawn, isKept, toggle, removeWithdrawn, open, explore })
}
