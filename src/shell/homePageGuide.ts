import { $versionCompare } from '@/base/formats'
import { parseRecord, storePlain } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { hasAgreedToTerms } from './terms'

const firstVersion = '4.20.0'
const end = new Date(2026, 10, 1)

const readGuides = () => parseRecord<{ homePageV45?: string }>(localStorage.getItem('guide')) ?? {}

let isFinished = false

function hasSeen() {
  const { homePageV45 } = readGuides()
  return Boolean(homePageV45) && $versionCompare(String(homePageV45), firstVersion) >= 0
}

/** The tour of the home page: once on every phone, as long as the page is new. */
export const homePageGuide = {
  pending: () => !isFinished && Date.now() < end.getTime() && !hasSeen(),

  canShow() {
    const store = useAppStore()
    return homePageGuide.pending() && !store.termsAgreementVisible && !store.loginPageOpen && hasAgreedToTerms()
  },

  markSeen() {
    isFinished = true
    storePlain('guide', { ...readGuides(), homePageV45: useAppStore().version })
  },
}

/** Raises the tour if it may show now. Tells whether it is there. */
export function checkGuidePage() {
  const store = useAppStore()
  if (homePageGuide.canShow()) store.setGuidePageVisible(true)
  return store.guidePageVisible
}
