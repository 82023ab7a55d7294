import { $versionCompare } from '@/base/formats'
import { parseRecord, storePlain } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { hasAgreedToTerms } from './terms'

const firstVersion = '4.20.0'
const end = new Date(2026, 10, 1)

type Guide = 'homePageV45' | 'indexIntro' | 'zoduzavoIntro' | 'communityMainIntro'

/** The version of the app in which each one was met. */
const readGuides = () => parseRecord<Partial<Record<Guide, string>>>(localStorage.getItem('guide')) ?? {}

const mark = (guide: Guide) => storePlain('guide', { ...readGuides(), [guide]: useAppStore().version })

function isMarkedSince(guide: Guide, version: string) {
  const marked = readGuides()[guide]
  return Boolean(marked) && $versionCompare(String(marked), version) >= 0
}

function markIntro(guide: Guide) {
  if (!isMarkedSince(guide, '3.0.0')) mark(guide)
}

export const checkIndexGuide = () => markIntro('indexIntro')
export const checkZoduzavoGuide = () => markIntro('zoduzavoIntro')
export const checkCommunityMainGuide = () => markIntro('communityMainIntro')

let isFinished = false

/** The tour of the home page: once on every phone, as long as the page is new. */
export const homePageGuide = {
  pending: () => !isFinished && Date.now() < end.getTime() && !isMarkedSince('homePageV45', firstVersion),

  canShow() {
    const store = useAppStore()
    return homePageGuide.pending() && !store.termsAgreementVisible && !store.loginPageOpen && hasAgreedToTerms()
  },

  markSeen() {
    isFinished = true
    mark('homePageV45')
  },
}

/** Raises the tour if it may show now. Tells whether it is there. */
export function checkGuidePage() {
  const store = useAppStore()
  if (homePageGuide.canShow()) store.setGuidePageVisible(true)
  return store.guidePageVisible
}
