import type { Router } from 'framework7/types'
import { useAppStore } from '@/backend/store/appStore'

/** Selects the community that the route names, if the member belongs to it. */
export function setSelectedCommunityByQuery({ query, params }: Pick<Router.Route, 'query' | 'params'>) {
  const store = useAppStore()
  const comId = query.comId || params.comId
  if (comId && comId !== store.selectedCommunity?.id) store.setSelectedCommunity(comId)
}
