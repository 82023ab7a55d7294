import type { Router } from 'framework7/types'
import { useAppStore } from '@/backend/store/appStore'

/** A page that is opened for one of the member's communities makes it the selected one. */
export function setSelectedCommunityByQuery({ query, params }: Pick<Router.Route, 'query' | 'params'>) {
  const store = useAppStore()
  const comId = query.comId ?? params.comId
  if (comId && comId !== store.selectedCommunity?.id) store.setSelectedCommunity(comId)
}
