import { ref } from 'vue'
import type { PageName } from '@/base/pagePaths'
import type { SystemMaintenanceEntry } from '../endpoints/devices'
import type { Id } from '../http'
import type { NoticeControl } from '../live/realtimeDatabase'

/** Which screens, overlays and pages are open. */
export function screenState() {
  const viewName = ref<PageName | ''>('')
  const loginPageOpen = ref(false)
  const servicePageOpen = ref(false)
  const backButtonPrevent = ref(false)
  const termsAgreementVisible = ref(false)
  const guidePageVisible = ref(false)
  /** The builder's image shown after the native splash screen; empty for none. */
  const builderSplash = ref('')
  const isScannerOpen = ref(false)
  const isGlobalPortalOpen = ref(false)
  /** The order that has just been rated, until its page has thanked for that. */
  const checkIsNPSPopupOpen = ref<Id | false>(false)
  const systemMaintenance = ref<{ open: boolean; info: SystemMaintenanceEntry | null }>({
    open: false,
    info: null,
  })
  const firebaseUpdateData = ref<NoticeControl['update'] | null>(null)
  const firebaseNoticeData = ref<NoticeControl['notice'] | null>(null)
  const portalButtonPosition = ref<{ x: number; y: number } | null>(null)

  const isPageUseParam = ref<Record<string, boolean>>({})

  /** The order whose progress the member has asked for, by the kind of order. */
  const openProcessPopup = ref<Record<'isLogistics' | 'isLaundry', Id | false>>({
    isLogistics: false,
    isLaundry: false,
  })

  return {
    viewName,
    loginPageOpen,
    servicePageOpen,
    backButtonPrevent,
    termsAgreementVisible,
    guidePageVisible,
    builderSplash,
    isScannerOpen,
    isGlobalPortalOpen,
    checkIsNPSPopupOpen,
    systemMaintenance,
    firebaseUpdateData,
    firebaseNoticeData,
    portalButtonPosition,
    isPageUseParam,
    openProcessPopup,
  }
}
