import { timeOf } from '@/base/dates'
import { $versionCompare } from '@/base/formats'
import { parseRecord, storePlain } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import { hasAgreedToTerms } from './terms'

const firstVersion = '4.20.0'
const end = timeOf('2026/11/01')

type Guide = 'homePageV45' | 'indexIntro' | 'zoduzavoIntro' | 'communityMainIntro'

/** For each guide, the app version in which it was seen. */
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

/** The home page tour: shown once per device, until its end date. */
export const homePageGuide = {
  pending: () => !isFinished && Date.now() < end && !isMarkedSince('homePageV45', firstVersion),

  canShow() {
    const store = useAppStore()
    return homePageGuide.pending() && !store.termsAgreementVisible && !store.loginPageOpen && hasAgreedToTerms()
  },

  markSeen() {
    isFinished = true
    mark('homePageV45')
  },
}

/** Opens the tour if it is due. Returns whether it is showing. */
export function checkGuidePage() {
  const store = useAppStore()
  if (homePageGuide.canShow()) store.guidePageVisible = true
  return store.guidePageVisible
}
