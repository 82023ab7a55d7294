/*
 * Maps four vote pages to components that load on demand; the list also runs the community guard,
 * and the result page sets a transition.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRequiredGuard } from '@/shell/router/guards'

export const voteRoutes = defineRoutes({
  voteList: { page: () => import('./list/VoteList.vue'), beforeEnter: communityRequiredGuard },
  voteDetail: () => import('./VoteDetail.vue'),
  voteResult: { page: () => import('./result/VoteResult.vue'), options: { transition: 'f7-fade' } },
  voting: () => import('./ballot/VotingPage.vue'),
})
