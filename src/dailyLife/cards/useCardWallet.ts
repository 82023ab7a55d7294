/*
 * Lists the member's cards as tiles, with the recently used ones apart, and leads to adding or
 * opening a card. Entering the page reads the cache first and then runs `reload`, which asks the
 * server and reads the cache again; a change of login status runs the same load. Adding needs a
 * signed-in member and a postal name, so `clickAddBtn` may pass through the name prompt before
 * `isAdding` turns true.
 */
import { computed, ref, watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { $setLocalStorage } from '@/base/storage'
import { cardGetCardList, onePerTile, readCards, type CardKey } from '@/backend/cache/memberCards'
import { accountPersonalInfo } from '@/backend/endpoints/account'
import { useAppStore } from '@/backend/store/appStore'
import { showPrompt } from '@/device/dialogs/dialogs'
import { succeeded } from '@/device/platform'
import { usePostalName } from '@/member/profile/usePostalName'
import { $showToast } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { cardRouteParams } from './cardRules'
import { getRecentUseCards, postalName } from './localCards'
import { t } from './texts'

export function useCardWallet() {
  const store = useAppStore()
  const page = usePageNavigation()

  // The cached cards show at once and stay if the reload fails: there may be no network at the till.
  const { data: cards, load: showCached } = useLoad(readCards, [], { immediate: false })
  async function reload() {
    // The cache is read beside the request, so the tiles needn't wait for the network. The second
    // read below picks up what the request has brought.
    const [loaded] = await Promise.all([cardGetCardList(), showCached()])
    // A failed request is reported by its result, so it is thrown here for `useLoad` to reach
    // `onError`. An empty list is truthy and passes as a success.
    if (!loaded) throw new Error('The cards could not be loaded')
    await showCached()
    if (isInFront.value) void $firebaseSetCurrentScreen(loaded.length ? 'card_list' : 'card_list_empty')
  }
  const { waiting, failure, load } = useLoad(reload, undefined, {
    immediate: false,
    // The page is only left when there are no cards to show.
    onError: () => cards.value.length || page.toastAndBack(t('MemberCards.GetCardsError')),
  })

  const isAdding = ref(false)
  const { isInFront } = usePageEvents({ pageBeforeIn: showCached, pageAfterIn: load })
  watch(() => store.loginStatus, load)

  const tiles = computed(() => onePerTile(cards.value))
  const recentTiles = ref<typeof tiles.value>([])
  // Starts empty and is worked out again when `tiles` changes, not at the moment a card is used.
  watch(tiles, (all) => (recentTiles.value = getRecentUseCards(all)))

  const openCard = (card: CardKey) => page.open('memberCardDetail', cardRouteParams(card))

  const showNameError = () => $showToast(t('MemberCards.SetReceiveError'))
  const savePostalName = usePostalName(() => t('MemberCards.SetReceiverTitle'))
  const { run: setPostalName } = useAction(
    async (name: string) => {
      // The name is stored on the device only after the save has succeeded. The personal info
      // request below isn't awaited, so it can't hold up the adding.
      $setLocalStorage('deviceName', await savePostalName('', name))
      void succeeded(accountPersonalInfo())
      // The member may have left during the save, and then adding doesn't start.
      return () => (isAdding.value = isInFront.value)
    },
    { errors: { default: showNameError, offline: showNameError } },
  )

  async function promptEditDeviceName(): Promise<void> {
    const answer = await showPrompt({
      title: t('MemberCards.SetReceiverTitle'),
      message: t('MemberCards.SetReceiverText'),
      placeholder: t('MemberCards.SetReceiverPlaceholder'),
      ok: t('MemberCards.SetReceiverConfirmBtn'),
      cancel: t('MemberCards.SetReceiverCancelBtn'),
    })
    if (answer.outcome !== 'ok') return showNameError()
    // Line breaks are removed, not turned into spaces: "A", a line break and "B" become "AB". A
    // name that ends up empty brings the prompt back.
    const name = answer.text.replace(/[\r\n]/g, '').trim()
    return name ? setPostalName(name) : promptEditDeviceName()
  }

  function clickAddBtn() {
    if (!store.loginStatus) void membershipConfirm()
    else if (postalName()) isAdding.value = true
    else void promptEditDeviceName()
  }

  async function finishCardEdit(card: CardKey) {
    const loaded = await whileWaiting(cardGetCardList())
    isAdding.value = false
    if (loaded) openCard(card)
    else page.toastAndBack(t('MemberCards.ReloadError'))
  }

  return { cards, tiles, recentTiles, waiting, failure, load, isAdding, openCard, clickAddBtn, finishCardEdit }
}
