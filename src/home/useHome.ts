/*
 * Ties the home page's data to the events that can make it stale: mounting, coming back to the
 * page, a new day, pushes, sign-in, reconnection and changes of the community. `load` fetches
 * layout and forecasts for a community, while `refresh` also renews the community card and the
 * alarms. Unread counts and bonus points take a separate path, because they depend on the user and
 * not on the layout. The results stay in the composables used here and are handed to the page as
 * they are.
 */
import { computed, onMounted, watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { refreshNotificationUnreadCount } from '@/backend/live/messageUnread'
import { fetchChatUnread } from '@/backend/live/chatUnread'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { onPushAbout } from '@/navigation/push/pushedChanges'
import { checkGuidePage } from '@/shell/onboarding/guides'
import { onReloadPages } from '@/shell/page/useLoad'
import { useDailyReload } from '@/shell/page/useNow'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { activePage } from '@/shell/router/views'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { fetchBonusServicePoint } from './bar/fetchBonusServicePoint'
import { useForecasts } from './cards/alerts/useForecasts'
import { useHomeLayout } from './layout/useHomeLayout'

/** Loads what the home page shows, and reloads it when it may have changed. */
export function useHome(refreshCommunityCard: () => unknown) {
  const store = useAppStore()
  const layout = useHomeLayout()
  const forecasts = useForecasts()
  const alarms = useOpenAlarms()

  function load() {
    void forecasts.load()
    return layout.load()
  }

  function refresh() {
    refreshCommunityCard()
    void alarms.read()
    void forecasts.reload()
    // The layout's result is returned, so a caller can wait for it; the other reads run beside it.
    return layout.load()
  }

  function loadCounts() {
    void refreshNotificationUnreadCount()
    void fetchChatUnread()
    void fetchBonusServicePoint()
  }

  // Uses `isOutdated`, a constant declared further down, so it must not be called before the setup
  // has passed that declaration.
  function enter() {
    void $firebaseSetCurrentScreen('main')
    isOutdated.value = true
    if (store.loginType !== null) checkGuidePage()
  }

  const isReloadDue = useDailyReload(refresh) // phones keep the app in the background for days

  const isOutdated = onReloadPages(() => {
    loadCounts()
    // A layout that has loaded is left alone here; only a failed one is tried again.
    if (layout.failure.value) void layout.load()
  })

  // The page has been entered for the first time before this lazily loaded content is mounted.
  onMounted(enter)
  usePageEvents({
    pageBeforeIn() {
      enter()
      // `refresh` already makes both calls below, so they are left out when the daily reload is
      // due.
      if (isReloadDue()) return
      refreshCommunityCard()
      void alarms.read()
    },
  })

  // Compared by content: every start reloads the community list, usually unchanged.
  watch(
    () => JSON.stringify([store.comInfo, store.loginType, $getLocalStorageControl('code')]),
    () => store.comInfo && load(),
    { immediate: true },
  )
  watch([() => store.isHideOfficialActivityOpen, () => store.isHideUserInterfaceOpen, reconnections], layout.load)
  // Runs on a change of the sign-in state only, and signing out loads nothing.
  watch(
    () => store.loginStatus,
    (isSignedIn) => isSignedIn && loadCounts(),
  )
  onPushAbout(['ChatRoom'], fetchChatUnread)
  onPushAbout(['disasterAlert'], forecasts.loadPushed)
  // Guides wait until neither the terms nor the login page covers the screen, and are skipped if
  // another page is active by then.
  watch(
    () => store.termsAgreementVisible || store.loginPageOpen,
    (isCovered) => !isCovered && activePage() === 'index' && checkGuidePage(),
  )

  // One of these is enough. Forecasts that haven't loaded count as none.
  const hasSpecialSection = computed(
    () =>
      alarms.list.length > 0 ||
      store.isCooperationTheme ||
      store.chargingCard ||
      Boolean(forecasts.entry.value?.forecasts.length),
  )

  return { layout, alarms, forecasts, hasSpecialSection, refresh }
}
