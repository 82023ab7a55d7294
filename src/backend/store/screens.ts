import { ref } from 'vue'
import type { PageName } from '@/base/pagePaths'
import type { SystemMaintenanceEntry } from '../endpoints/devices'
import type { Id } from '../http'
import type { NoticeControl } from '../live/realtimeDatabase'
import { state } from './state'

/** Which screens, overlays and pages are open. */
export function screenState() {
  const [viewName, setViewName] = state<PageName | ''>('')
  const [loginPageOpen, toggleLoginPage] = state(false)
  const [servicePageOpen, setServicePage] = state(false)
  const [backButtonPrevent, setBackButtonPrevent] = state(false)
  const [termsAgreementVisible, toggleTermsAgreement] = state(false)
  const [guidePageVisible, setGuidePageVisible] = state(false)
  /** The builder's image shown after the native splash screen; empty for none. */
  const [builderSplash, setBuilderSplash] = state('')
  const [isScannerOpen, setIsScannerOpen] = state(false)
  const [isGlobalPortalOpen, setIsGlobalPortalOpen] = state(false)
  /** The order that has just been rated, until its page has thanked for that. */
  const [checkIsNPSPopupOpen, setCheckIsNPSPopupOpen] = state<Id | false>(false)
  const [systemMaintenance, setSystemMaintenance] = state<{ open: boolean; info: SystemMaintenanceEntry | null }>({
    open: false,
    info: null,
  })
  const [firebaseUpdateData, setFirebaseUpdateData] = state<NoticeControl['update'] | null>(null)
  const [firebaseNoticeData, setFirebaseNoticeData] = state<NoticeControl['notice'] | null>(null)
  const [portalButtonPosition, setPortalButtonPosition] = state<{ x: number; y: number } | null>(null)

  const isPageUseParam = ref<Record<string, boolean>>({})
  const setIsPageUseParam = (change: { page: string; state: boolean }) => {
    isPageUseParam.value[change.page] = change.state
  }

  /** The order whose progress the member has asked for, by the kind of order. */
  const openProcessPopup = ref<Record<'isLogistics' | 'isLaundry', Id | false>>({
    isLogistics: false,
    isLaundry: false,
  })
  const setOpenProcessPopup = (change: { type: 'isLogistics' | 'isLaundry'; status: Id | false }) => {
    openProcessPopup.value[change.type] = change.status
  }

  return {
    viewName,
    setViewName,
    loginPageOpen,
    toggleLoginPage,
    servicePageOpen,
    setServicePage,
    backButtonPrevent,
    setBackButtonPrevent,
    termsAgreementVisible,
    toggleTermsAgreement,
    guidePageVisible,
    setGuidePageVisible,
    builderSplash,
    setBuilderSplash,
    isScannerOpen,
    setIsScannerOpen,
    isGlobalPortalOpen,
    setIsGlobalPortalOpen,
    checkIsNPSPopupOpen,
    setCheckIsNPSPopupOpen,
    systemMaintenance,
    setSystemMaintenance,
    firebaseUpdateData,
    setFirebaseUpdateData,
    firebaseNoticeData,
    setFirebaseNoticeData,
    portalButtonPosition,
    setPortalButtonPosition,
    isPageUseParam,
    setIsPageUseParam,
    openProcessPopup,
    setOpenProcessPopup,
  }
}
