/*
 * Holds the state behind a section's wish cards: the list, the selected wish, its sheet and the
 * member's reaction. `back` first asks the server whether the member has already joined, then
 * either opens the sheet or, for a product section, joins in the background and opens the record.
 * `react` sends the join and keeps the returned counts in `reactions`, which `wishes` lays over
 * the section's own numbers. `openPrefilled` closes the sheet and opens a form link with the
 * member's details filled in.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { gathrinCampaignReaction, gathrinCampaignReactionExistence } from '@/backend/endpoints/campaigns'
import { dataOf } from '@/backend/http'
import type { MemberComponent } from '@/backend/serverDriven'
import { useAppStore } from '@/backend/store/appStore'
import { writeOnce } from '@/backend/writeOnce'
import { $alert } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { linksOf, openRecord } from '../records'
import { t } from './texts'
import { prefillWishForm, reactionList, type Reactions, type Wish } from './wishes'

const hasJoined = async ({ card }: Wish) => dataOf(await gathrinCampaignReactionExistence(card.CampaignId)).Existed
/**
 * The last function builds an answer from the existence check instead of a second join. It adds
 * the member to the count on the card, so a wish shown with 29 gives 30, and it gives false if the
 * member hasn't joined.
 */
const join = writeOnce(
  ({ card }) => `wish ${card.CampaignId}`,
  async ({ card }: Wish) => dataOf(await gathrinCampaignReaction(card.CampaignId)),
  async (wish) => (await hasJoined(wish)) && { ReactionNumber: wish.count + 1, TargetNumber: wish.card.TargetNumber },
)

const errors = { 400000: () => $alert(t('Home.Gathrin.NotOpen')) }

export function useWishes(section: () => MemberComponent) {
  const store = useAppStore()
  const now = ref(Date.now())
  const { isInFront } = usePageEvents({ pageBeforeIn: () => (now.value = Date.now()) })

  /** What the host has counted since it sent the section. */
  const reactions = shallowRef<Reactions>({})
  // A new section brings its own counts, so the older ones must not override them.
  watch(section, () => (reactions.value = {}))
  // `Date.now()` isn't reactive. Reading `now` makes the list recompute when the page appears, and
  // the maximum uses the later time if something else triggers it.
  const wishes = computed(() => reactionList(section(), Math.max(now.value, Date.now()), reactions.value))
  const isProduct = computed(() => Boolean(section().Style?.Name?.includes('Sgathrin')))
  const selectedId = ref<number>()
  // Looked up by id in the current list, so an open sheet follows new counts. It is undefined once
  // the campaign is gone from the section.
  const selected = computed(() => wishes.value.find(({ card }) => card.CampaignId === selectedId.value))
  const hasReacted = ref(false)
  const isSheetOpen = ref(false)

  /** Prefills a copy: the record itself is stored unencrypted, and outlives the member. */
  function openPrefilled({ Reaction }: MemberComponent = {}) {
    isSheetOpen.value = false
    if (!Reaction?.Path) return
    const { Name, Phone, Email } = store.personalInfo ?? {}
    const Path = prefillWishForm(Reaction.Path, {
      community: store.defaultCommunity?.community,
      ...(store.loginStatus && { name: Name ?? '', phone: Phone ?? '', email: Email ?? '' }),
    })
    openRecord({ Reaction: { ...Reaction, Path } })
  }

  const { run: react, busy: isReacting } = useAction(
    async (wish: Wish) => {
      const { CampaignId } = wish.card
      const { ReactionNumber, TargetNumber } = await join(wish)
      reactions.value = { ...reactions.value, [CampaignId]: { ReactionNumber, TargetNumber } }
      // Another wish may have been selected during the request. The new counts are kept either
      // way, but `hasReacted` belongs to the selected wish only.
      if (selectedId.value !== CampaignId) return
      hasReacted.value = true
    },
    { errors },
  )

  const { run: back } = useAction(
    async (wish: Wish) => {
      const { Event, Value } = linksOf(wish.card)[0]?.Reaction?.GoogleAnalytics ?? {}
      if (Event) void $firebaseLogEvent(Event, Value ?? '')
      const isJoined = await hasJoined(wish)
      // If the member left the page during the check, nothing is selected, joined or opened.
      if (!isInFront.value) return
      selectedId.value = wish.card.CampaignId
      hasReacted.value = isJoined
      isSheetOpen.value = !isProduct.value
      if (!isProduct.value) return
      // Not awaited, so the record opens without waiting for the join to finish.
      if (!isJoined) void react(wish)
      openRecord(wish.card)
    },
    { errors, spinner: true },
  )

  const logSwipe = (index: number) =>
    $firebaseLogEvent(isProduct.value ? '首頁_SGathrin_swipe' : '首頁_Gathrin_swipe', wishes.value[index]?.card.Title)

  return { wishes, isProduct, selected, hasReacted, isSheetOpen, isReacting, back, react, openPrefilled, logSwipe }
}
