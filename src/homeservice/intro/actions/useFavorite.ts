/*
 * Reads whether the signed-in member has marked a service as a favorite, and switches that mark on
 * the server. The caller has to run `fetchFavoriteService` for the first reading, since otherwise
 * only a change of the login status starts one. After a switch the list is read again, and a mark
 * that wasn't there at first makes the app ask for a review when the page goes out.
 */
import { computed, ref, watch, type Ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { accountGetAccountFavoriteService, accountUpdateAccountFavoriteService } from '@/backend/endpoints/services'
import { listFrom } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { $checkMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { $showAppReview, $showToast } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { oneTap, useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { serviceIsNotOnShelf } from '../../serviceRecord'
import { t } from '../texts'

export function useFavorite(serviceId: string, service: Ref<Service | undefined>) {
  const store = useAppStore()

  async function readIsFavorite() {
    // Visitors get an empty list without a request, so nothing is a favorite for them.
    const favorites = store.loginStatus ? listFrom(await accountGetAccountFavoriteService()) : []
    return favorites.some(({ ServiceId, IsCheck }) => IsCheck && String(ServiceId) === serviceId)
  }
  const { data: isFavorite, failure, load } = useLoad(readIsFavorite, false, { immediate: false })

  // The state at the last `fetchFavoriteService`, which a tap doesn't change. Someone who removes
  // an old favorite and adds it again has true here, so `true && !true` asks for no review.
  let isDefaultFavorite = false
  async function fetchFavoriteService() {
    await load()
    isDefaultFavorite = isFavorite.value
  }
  watch(() => store.loginStatus, fetchFavoriteService) // a visitor may sign in over the page

  const isShowAppReview = ref(false)
  usePageEvents({
    pageBeforeOut() {
      if (isShowAppReview.value) void $showAppReview()
      // Reset, so that the next time the page goes out doesn't ask again.
      isShowAppReview.value = false
    },
  })

  const actionName = computed(() => t(isFavorite.value ? 'ServiceIntro.CancelFavorite' : 'ServiceIntro.AddFavorite'))

  const { run: goFavorite } = useAction(
    async () => {
      if (!$checkMembership()) return membershipConfirm
      if (serviceIsNotOnShelf(service.value)) return () => $showToast(t('ServiceIntro.ServiceCanNotSave'))
      // Fixed before the request, so that the update, the toast and the log agree even if
      // `isFavorite` changes meanwhile.
      const IsCheck = !isFavorite.value
      await accountUpdateAccountFavoriteService({ ServiceId: serviceId, IsCheck })
      return async () => {
        isFavorite.value = IsCheck
        $showToast(t(IsCheck ? 'ServiceIntro.FavoriteAdded' : 'ServiceIntro.FavoriteCancelled'))
        void $firebaseLogEvent(
          '商品頁',
          `${IsCheck ? '加入收藏' : '取消收藏'}_${service.value?.service_title}_${serviceId}`,
        )
        // The server's list has the last word over the value set above, so the review is decided
        // only after it has been read.
        await load()
        if (failure.value) $showToast(t('ServiceIntro.ReloadFail'))
        isShowAppReview.value = isFavorite.value && !isDefaultFavorite
      }
    },
    {
      ...oneTap,
      spinner: true,
      errors: { default: () => $showToast(actionName.value + t('ServiceIntro.ActionFail')) },
    },
  )

  return { isFavorite, actionName, fetchFavoriteService, goFavorite }
}
