/*
 * Keeps the state of one tile's card page: the tile's entries, the one shown, and the popup open
 * over it. `tile` is the key that `readEntries` reads with, and `load` reads again without asking
 * the server; `reload` fetches the cards first and then calls `load`. The settings menu leads to a
 * popup or to `setTopCard`. Edits come back through `finishCardEdit`, which moves `tile` before it
 * reloads, since the old key would look for the card as it was.
 */
import { computed, ref, watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { cardGetCardList, readNamedCards, type CardKey } from '@/backend/cache/memberCards'
import { useAppStore } from '@/backend/store/appStore'
import { chooseAction } from '@/device/dialogs/pickers'
import { $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useBrightScreen } from '@/shell/page/useBrightScreen'
import { onReloadPages, useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { replaceParams } from '@/shell/router/views'
import { cardRouteParams, entriesOf, type CardEntry } from './cardRules'
import { preferredCodeOf, recordUse, setPreferredCard } from './localCards'
import { t } from './texts'

type Popup = 'edit' | 'delete' | 'share'

export function useCardPage({ cardId = '', memberCode = '' }: { cardId?: string; memberCode?: string }) {
  const store = useAppStore()
  const page = usePageNavigation()

  // Reassigned by `followEdit`. `readEntries` reads the variable when it runs, so the next load
  // uses the new key.
  let tile: CardKey = { card_id: Number(cardId), member_code: memberCode }
  const readEntries = async () => entriesOf(await readNamedCards(), tile, preferredCodeOf(tile.card_id))
  const { data: entries, waiting, failure, load } = useLoad(readEntries, [], { reloads: false })

  const showIndex = ref(0)
  // Keeps the index inside a list that has shrunk: index 2 with two entries left becomes 1. An
  // empty list gives 0, and `shown` is then undefined.
  watch(entries, ({ length }) => (showIndex.value = Math.max(Math.min(showIndex.value, length - 1), 0)))
  const shown = computed(() => entries.value[showIndex.value])

  /** Keeps its card after closing, while it slides out. */
  const popup = ref<{ kind: Popup; card: CardEntry }>()
  const isPopupOpen = ref(false)
  function openPopup(kind: Popup) {
    if (!shown.value) return
    popup.value = { kind, card: shown.value }
    isPopupOpen.value = true
  }

  useBrightScreen(() => true)
  const { isInFront, view } = usePageEvents({
    pageAfterIn() {
      void $firebaseSetCurrentScreen('card_content')
      if (cardId) recordUse(tile)
      void load()
    },
  })

  async function reload() {
    const loaded = await cardGetCardList()
    await load()
    return loaded
  }
  // An empty list only closes the page when the fetch succeeded, so a failed request doesn't send
  // the member away.
  onReloadPages(async () => (await reload()) && !entries.value.length && isInFront.value && page.back())
  // The cache is emptied when the member changes, so the first read removes the previous member's card at once.
  watch(
    () => store.loginStatus,
    () => load().then(reload),
  )

  function followEdit(edited: CardKey) {
    // The popup still holds the card as it was before the edit. If that was the preferred one, the
    // preference has to follow to the new code.
    if (preferredCodeOf(edited.card_id) === popup.value?.card.member_code) setPreferredCard(edited)
    tile = edited
    recordUse(edited)
    if (isInFront.value) replaceParams(view.value, cardRouteParams(edited))
  }

  async function finishCardEdit(edited?: CardKey) {
    if (edited) followEdit(edited)
    const loaded = await whileWaiting(reload())
    isPopupOpen.value = false
    if (!loaded) $showToast(t('MemberCards.ReloadError'))
    if (!entries.value.length || failure.value) return page.back()
    // Without an edited card this finds no match, and the index stays where the watcher left it.
    const editedIndex = entries.value.findIndex(({ member_code }) => member_code === edited?.member_code)
    if (editedIndex >= 0) showIndex.value = editedIndex
  }

  async function setTopCard(card: CardEntry) {
    setPreferredCard(card)
    await whileWaiting(reload())
    showIndex.value = 0
    if (!entries.value.length || failure.value) page.toastAndBack(t('MemberCardDetail.UnknownError'))
  }

  async function settingCard() {
    // Taken before the dialog opens, so `setTopCard` gets the card the menu was opened for.
    const card = shown.value
    if (!card) return
    // The first card has no default choice, so the positions differ: index 1 is delete for the
    // first card, but default for the others. Running the choice from this same array keeps titles
    // and actions in step.
    const choices = [
      { title: t('MemberCardDetail.SettingCardEdit'), run: () => openPopup('edit') },
      ...(showIndex.value
        ? [{ title: t('MemberCardDetail.SettingCardDefault'), run: () => void setTopCard(card) }]
        : []),
      { title: t('MemberCardDetail.SettingCardDelete'), run: () => openPopup('delete') },
    ]
    const index = await chooseAction({
      title: t('MemberCardDetail.SettingCardTitle'),
      options: choices.map(({ title }) => title),
      cancel: t('MemberCardDetail.SettingCardCancel'),
    })
    if (index !== null && isInFront.value) choices[index]?.run()
  }

  return {
    entries,
    waiting,
    failure,
    load,
    showIndex,
    shown,
    popup,
    isPopupOpen,
    openPopup,
    settingCard,
    finishCardEdit,
  }
}
