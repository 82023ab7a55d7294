/*
 * Decides whether the campaign bubble is visible and records how long the user wants it hidden.
 * The status is kept in the hub store and in local storage, and `hideUntil` writes both, so the
 * choice outlasts the session. Visibility is recomputed from that status and the `now` passed in.
 */
import { computed, type Ref } from 'vue'
import { formatDate, startOfDay, timeOf } from '@/base/dates'
import { parseRecord, storePlain } from '@/base/storage'
import { showChoices } from '@/device/dialogs/dialogs'
import { openPage } from '@/shell/router/views'
import { useCommunityHubStore, type MascotStatus } from '../communityHubStore'
import { t } from './texts'

const storageKey = 'activityMascotStatus'
const campaignEnd = '2026/02/28'

/**
 * A missing date sets no limit. The end is exclusive and the hide date inclusive: hidden until
 * 2026/01/11, the bubble is absent on January 10 at 23:59 and back at midnight.
 */
export const isCampaignShown = ({ expirationDate, hideExpirationDate }: MascotStatus, now: Date) =>
  (!expirationDate || now.getTime() < timeOf(expirationDate)) &&
  (!hideExpirationDate || now.getTime() >= timeOf(hideExpirationDate))

const tomorrow = () => formatDate(startOfDay(Date.now(), 1), 'YYYY/MM/DD')

/** The mascot's campaign bubble, which the user can hide for today or for good. */
export function useActivityMascot(now: Ref<Date>) {
  const store = useCommunityHubStore()

  function hideUntil(hideExpirationDate: string | null) {
    const status = { expirationDate: campaignEnd, hideExpirationDate }
    store.activityMascotStatus = status
    storePlain(storageKey, status)
  }

  // Storage is read only while the store has no status; if nothing usable is stored, a fresh
  // status without a hide date is written.
  if (!store.activityMascotStatus) {
    const stored = parseRecord<MascotStatus>(localStorage.getItem(storageKey))
    if (stored) store.activityMascotStatus = stored
    else hideUntil(null)
  }

  const openArticle = () => openPage('adDetail', { BdId: 25062501 })

  async function askToHide() {
    const [join, later, never] = [t('ActivityMascot.Join'), t('ActivityMascot.Later'), t('ActivityMascot.Never')]
    const answer = await showChoices({
      title: t('CommunityMain.Alert'),
      message: t('ActivityMascot.Question'),
      buttons: [never, later, join],
    })
    // An empty answer changes nothing. "Never" hides the bubble until the campaign's end, when the
    // expiry takes over, so it doesn't return.
    if (answer === join) await openArticle()
    else if (answer) hideUntil(answer === later ? tomorrow() : campaignEnd)
  }

  const isShown = computed(() => !!store.activityMascotStatus && isCampaignShown(store.activityMascotStatus, now.value))
  return { isShown, openArticle, askToHide }
}
