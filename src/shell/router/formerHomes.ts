import type { CommunityEntry } from '@/backend/store/communities'
import { t } from '@/i18n/messages'
import { topLayer } from '@/ui/modals/modalStack'
import { $showToast } from '../dialogs/dialogs'
import { routerOf, transitionEnded } from './views'

/** The ids of the communities and households. */
const idsOf = (list: CommunityEntry[]) =>
  new Set(list.flatMap(({ id, tabletList }) => [id, ...(tabletList ?? []).map(String)]))

const areaOf = (address = '') => address.split('/')[1]

/**
 * Leaves the page in front if it belongs to a community or household that is no longer on this phone. Any other page
 * stays, and what is being typed there.
 */
export async function leaveFormerHomes(now: CommunityEntry[], before: CommunityEntry[]) {
  const kept = idsOf(now)
  const gone = [...idsOf(before)].filter((id) => !kept.has(id))
  if (!gone.length) return
  await transitionEnded('main')
  const router = routerOf('main')
  const { history } = router

  const homeOf = (address: string) => {
    const { params, query } = router.findMatchingRoute(address)
    const { comId, com_id, tabletId, tabId } = { ...query, ...params }
    return [comId ?? com_id, tabletId ?? tabId].filter((id): id is string => !!id)
  }
  /** A detail page can name its record only: the list below it names the community. */
  const isFormer = (address: string, index: number) => {
    const list = history
      .slice(0, index + 1)
      .findLast((other) => areaOf(other) === areaOf(address) && homeOf(other).length)
    return !!list && homeOf(list).some((id) => gone.includes(id))
  }
  if (!isFormer(history.at(-1) ?? '/', history.length - 1)) return
  if (!topLayer()?.matches('dialog')) $showToast(t('General.CommunityNotActivated')) // a dialog has told why
  const left = now.length ? history.findLast((address, index) => !isFormer(address, index)) : undefined
  router.back(left ?? '/', { force: true })
}
