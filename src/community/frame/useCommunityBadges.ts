import { listOf } from '@/base/data'
import { communityMainServiceCommunitiesTotalBadge } from '@/backend/endpoints/communities'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { useLoad, type LoadOptions } from '@/shell/page/useLoad'

/**
 * Each community's total of unread items, for `CommunityTitle`. Null until `load` has succeeded, and with only one
 * community. A failed load keeps the last totals.
 */
export function useCommunityBadges(onError?: LoadOptions['onError']) {
  const store = useAppStore()
  const ids = () => (store.comInfo ?? []).map(({ id }) => id)
  return useLoad(
    async () =>
      ids().length > 1 ? listOf(dataOf(await communityMainServiceCommunitiesTotalBadge()).Communities) : null,
    null,
    { immediate: false, key: ids, onError },
  )
}
