import { computed, ref, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { askHost, rethrow } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $showToast } from '@/shell/dialogs/dialogs'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { useAction } from '@/shell/page/useAction'
import { tipOverTitle } from '@/ui/topTip'
import { t } from '../texts'
import type { RatingCalls } from './storeDetail'

/** The user's own rating: shown with an edit button once there is one, sent only after a change of the stars. */
export function useRating(calls: RatingCalls, onRated: () => unknown) {
  const store = useAppStore()
  const stars = ref(0)
  const isEditing = ref(true)
  const canSend = ref(false)
  /** Null while it isn't known: a member may have signed in since. */
  let isRated: boolean | null = null

  /** The page shows the rest meanwhile, and leaves out a rating that can't be read. */
  const state = ref<'waiting' | 'shown' | 'missing'>('waiting')

  async function load() {
    const score = await calls.read().catch(() => null)
    if (score === null && state.value === 'shown') return
    state.value = score === null ? 'missing' : 'shown'
    if (score === null) return
    isRated = score > 0
    if (canSend.value && stars.value !== score) return // chosen, and not sent yet
    stars.value = score
    isEditing.value = !isRated
    canSend.value = false
  }

  const { busy, run } = useAction(async () => {
    const score = stars.value
    isRated ??= (await calls.read()) > 0
    const sent = isRated ? calls.change(score) : calls.add(score)
    isRated = null // until there is a response
    const isAccepted = await askHost(sent, { yes: Boolean, no: () => false, unknown: rethrow })
    if (!isAccepted) return () => $showToast(t('CommunityStoreDetail.RankFail'))
    isRated = true
    isEditing.value = canSend.value = false
    return () => {
      $showToast(t('CommunityStoreDetail.RankSuccess'))
      return onRated()
    }
  })

  const isBusy = computed(() => busy.value || state.value === 'waiting')

  function choose(score: number) {
    if (!isEditing.value || isBusy.value || score === stars.value) return
    stars.value = score
    canSend.value = true
  }

  function send() {
    void $firebaseLogEvent('周邊店家', '送出評分')
    if (!store.loginStatus) return membershipConfirm()
    if (!stars.value) return void tipOverTitle(t('CommunityStoreDetail.ChooseStars'))
    return canSend.value ? run() : undefined
  }

  watch(
    () => store.loginStatus,
    () => (isRated = null),
  )

  return { state, stars, isEditing, canSend, isBusy, load, choose, edit: () => (isEditing.value = true), send }
}
