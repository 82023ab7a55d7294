/*
 * Chooses, opens and closes the home page's ad popup. A watcher reacts to the page being covered
 * or uncovered, to new ads and to a changed closing record; it picks an ad, loads its picture,
 * waits for other dialogs and then opens. Closing writes a new record to the store, which runs the
 * watcher again, and the hiding date then keeps it from choosing another ad.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { $sleep } from '@/base/data'
import { $checkImageLoad } from '@/base/pictures'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAdvertisingStore, type AdModal } from '@/backend/store/advertising'
import { useAppStore } from '@/backend/store/appStore'
import { logReaction, toggleReaction } from '@/navigation/links/reactions'
import { homePageGuide } from '@/shell/onboarding/guides'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { openings } from '@/shell/router/closing'
import { afterClosing, chooseAdModal, parseAdModalStatus } from './adRules'

const placeholder = '/static/img/lazyLoad/banner-loading.png'

const loadPicture = (address = '') =>
  $checkImageLoad(address).then(
    () => address,
    () => placeholder,
  )

const isModalOpen = () => document.querySelector('dialog[open], .modal-in') !== null

/**
 * The home page's ad popup. It waits until nothing covers the page or is about to, such as an invitation, and no alarm is
 * open. Shows once a day.
 */
export function useAdModal() {
  const store = useAppStore()
  const alarms = useOpenAlarms()
  const ads = useAdvertisingStore()
  const { isInFront } = usePageEvents()
  const ad = shallowRef<AdModal>()
  const isOpen = ref(false)

  const storedStatus = parseAdModalStatus(localStorage.getItem('adModalStatus'), Date.now())
  // The stored record only fills an empty store, so a closing already recorded in the store isn't
  // overwritten when the page is set up again.
  if (!ads.adModalStatus) ads.setAdModalStatus(storedStatus)
  const status = computed(() => ads.adModalStatus ?? storedStatus)

  const isUncovered = computed(
    () =>
      isInFront.value &&
      alarms.isCalm &&
      !openings.value &&
      store.loginType !== null &&
      !(store.termsAgreementVisible || store.guidePageVisible || store.builderSplash || store.systemMaintenance.open),
  )

  watch(
    [isUncovered, () => ads.adStorage, status],
    async ([mayOpen], _, onCleanup) => {
      // Each new run aborts the one before, so that a slow picture or a long wait can't open an ad
      // chosen for an earlier state.
      const current = new AbortController()
      onCleanup(() => current.abort())
      const chosen = mayOpen && !homePageGuide.pending() && chooseAdModal(ads.currentModals(), status.value, Date.now())
      // Covering the page closes the popup without recording it, so the ad can come back once the
      // page is free.
      if (!chosen) isOpen.value = false
      // A popup that is already open keeps its ad, even if new ads would change the choice.
      if (!chosen || isOpen.value) return

      const image = await loadPicture(chosen.image)
      // The watcher doesn't follow open dialogs or browsers, so they are polled twice a second. An
      // abort also ends this loop.
      while (!current.signal.aborted && (isModalOpen() || store.shownBrowsers.length)) await $sleep(500)
      if (current.signal.aborted) return
      // A copy, so that the placeholder of a failed picture doesn't replace the address in the
      // store's ad.
      ad.value = { ...chosen, image }
      isOpen.value = true
    },
    { immediate: true },
  )

  function close(answered?: AdModal) {
    isOpen.value = false
    ads.setAdModalStatus(afterClosing(status.value, Date.now(), answered))
  }

  /** By the close icon, a swipe or the back key. */
  function dismiss() {
    if (!isOpen.value || !ad.value) return
    // Without an ad as argument, this one may show again tomorrow; `press` passes the ad, which
    // rules it out for good.
    close()
    logReaction(ad.value.close.reaction)
  }

  /** The last button only closes the popup. */
  function press(button: AdModal['buttons'][number]) {
    if (!isOpen.value) return
    close(ad.value)
    // The last button is recognised by identity, so `button` has to be the object from `ad`. The
    // copy above shares its list of buttons with the chosen ad.
    if (!button.reaction.Path) logReaction(button.reaction)
    else if (button !== ad.value?.buttons.at(-1)) toggleReaction(button.reaction, { trusted: true })
  }

  return { ad, isOpen, dismiss, press }
}
