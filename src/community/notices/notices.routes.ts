/*
 * Maps the names of the notice pages to their components and entry guards. Each component is
 * imported by a function, so its code is loaded only when the page is needed. An entry is either
 * that function alone, or an object that adds a `beforeEnter` guard.
 */
import { useAppStore } from '@/backend/store/appStore'
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRouteGuard, defineGuard, joinedCommunityGuard } from '@/shell/router/guards'
import { openPage } from '@/shell/router/views'

/**
 * The store is read inside the function, so each entry sees the current selection. With a builder
 * project selected it returns undefined and lets the page open; without one it returns a function
 * that opens the community's main page instead.
 */
const builderGuard = defineGuard(() =>
  useAppStore().selectedConstruction ? undefined : () => openPage('communityMain'),
)

export const noticeRoutes = defineRoutes({
  announcementList: {
    page: () => import('./announcements/AnnouncementListPage.vue'),
    beforeEnter: communityRouteGuard,
  },
  announcementDetail: () => import('./announcements/AnnouncementDetailPage.vue'),
  rulesList: { page: () => import('./rules/RulesListPage.vue'), beforeEnter: communityRouteGuard },
  rulesDetail: () => import('./rules/RulesDetailPage.vue'),
  feedbackList: { page: () => import('./feedback/FeedbackListPage.vue'), beforeEnter: communityRouteGuard },
  feedbackAdd: () => import('./feedback/FeedbackAddPage.vue'),
  feedbackDetail: () => import('./feedback/FeedbackDetailPage.vue'),
  myMsg: { page: () => import('./messages/MyMsgPage.vue'), beforeEnter: joinedCommunityGuard },
  adDetail: () => import('./article/ArticlePage.vue'),
  discussion: () => import('./discussion/DiscussionPage.vue'),
  constructionArea: { page: () => import('./builder/BuilderAreaPage.vue'), beforeEnter: builderGuard },
  constructionAnnouncementList: () => import('./builder/BuilderAnnouncementListPage.vue'),
  constructionAnnouncementDetail: () => import('./builder/BuilderAnnouncementPage.vue'),
  constructionMemberAuth: () => import('./builder/ConsentPage.vue'),
  constructionCheckIn: () => import('./builder/CheckInPage.vue'),
})
