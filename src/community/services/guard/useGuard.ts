/*
 * Shows the guard mode of one household and changes it on request. Loading the households triggers
 * the read of the mode, and a tap then goes through a question, a fresh read and the sending of
 * the new mode. While that runs, `requestedMode` overrides the mode that was read, for the
 * switches, and pauses the timed refresh. When the unit may have changed, the mode goes back to
 * null, which also blocks taps until it is known again.
 */
import { computed, reactive, ref, watch } from 'vue'
import { listOf } from '@/base/data'
import { getCommunityService } from '@/backend/endpoints/communities'
import { tabletGuardSetting, type GuardMode } from '@/backend/endpoints/households'
import { dataOf, type Id } from '@/backend/http'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { onReturn } from '@/shell/page/onReturn'
import { readEvery } from '@/shell/page/readEvery'
import { useAction } from '@/shell/page/useAction'
import { doubts, useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { findHousehold, readHouseholds, type PhoneHousehold } from '../../households/phoneHouseholds'
import { forgetDisarmed } from './closeAlarms'
import { modeChange, readGuardMode, timeToReadAgain, type ArmedMode } from './modes'
import { t } from './texts'

const guardService = 22

async function readGuardHouseholds(named?: Id) {
  const { CommunityServices } = dataOf(await getCommunityService({ CommunityServiceTypeId: guardService }))
  // `includes` compares without conversion, hence the ids as text.
  const enabled = listOf(CommunityServices).flatMap(({ comId, isCheck }) => (isCheck ? [String(comId)] : []))
  const households = (await readHouseholds()).filter(({ comId }) => enabled.includes(comId))
  // With a named household the empty list is returned instead, and `selected` stays undefined.
  if (!households.length && !named) throw new Error('No household has the guard service')
  return households
}

const alertNoResponse = (onClose?: () => unknown) =>
  $alert({ alertTitle: t('Guard.ErrorAlertTitle'), alertText: t('Guard.ErrorAlertText') }, onClose)

const alertChanged = () =>
  $alert({ alertTitle: t('Guard.ChangedMeanwhileTitle'), alertText: t('Guard.ChangedMeanwhileText') })

export function useGuard(firstTabletId?: Id) {
  const page = usePageNavigation()
  const selectedId = ref(firstTabletId)
  /** The mode that the switches show while it is being confirmed and sent. */
  const requestedMode = ref<GuardMode | null>(null)

  const alertAndLeave = () => page.backIfOffline() || page.whenSettled(() => alertNoResponse(page.back))

  const byHand = { immediate: false, reloads: false }
  const households = reactive(
    useLoad(() => readGuardHouseholds(firstTabletId), [], { ...byHand, onError: alertAndLeave }),
  )
  /** Never another home than the one that was asked for: that one would stay disarmed. */
  const selected = computed(() =>
    selectedId.value ? findHousehold(households.data, selectedId.value) : households.data[0],
  )

  const mode = reactive(
    useLoad(async () => (selected.value ? readGuardMode(selected.value) : null), null, {
      ...byHand,
      key: () => selected.value?.tabletId,
      onError: alertAndLeave,
    }),
  )
  // `households.load` doesn't read the mode itself; the new list does so here, after `selected`
  // can be worked out from it.
  watch(() => households.data, mode.load)

  /** For when the unit may have changed: its mode is unknown until it has been read again. */
  function recheck() {
    mode.data = null
    return mode.reload()
  }

  const { run: postGuard } = useAction(
    async (household: PhoneHousehold, before: GuardMode, next: GuardMode) => {
      // Somebody at home, or an alarm, may have changed the mode since the question was asked.
      const current = await readGuardMode(household)
      // Say the user saw 0 and asked for 2. If the unit is now at 1, nothing is sent and the mode
      // is read again. If it is already at 2, the request is skipped but the rest still runs, and
      // at 0 the change is sent.
      if (current !== before && current !== next) {
        void recheck()
        return alertChanged
      }
      const { comId, tabletId } = household
      if (current !== next) await tabletGuardSetting({ ComId: comId, TabletId: tabletId, GuardType: next })
      // Comes after the request, so a failed change keeps the pending message that this home is
      // disarmed.
      forgetDisarmed(household)
      const isOutdated = mode.waiting // that answer may be from before the change
      mode.data = next
      if (isOutdated) void mode.reload()
    },
    {
      spinner: true,
      errors: {
        unknown: () => reloadToCheck(t('Guard.MayHaveChanged')),
        default: () => alertNoResponse(),
      },
    },
  )

  const { run: changeGuardStatus } = useAction(async (tapped: ArmedMode) => {
    // Both are taken before the question, so a refresh or another selection meanwhile can't alter
    // what the user confirms.
    const [household, before] = [selected.value, mode.data]
    // Without a known mode, a tap could mean on, off or change, so it is ignored.
    if (!household || before === null) return
    const { mode: next, ...question } = modeChange(before, tapped)
    // Set before the question, so the switches already show the outcome: tapping 1 while 1 is
    // active shows 0. After a refusal they fall back to `mode.data`.
    requestedMode.value = next
    if (await $confirm(question)) await postGuard(household, before, next)
    requestedMode.value = null
  })

  const { isInFront } = usePageEvents({ pageBeforeIn: () => (selected.value ? recheck() : households.load()) })
  // A refresh needs a known mode as its start; while it is null, `recheck` or the first load is in
  // charge.
  readEvery(timeToReadAgain, () => isInFront.value && mode.data !== null && requestedMode.value === null, mode.refresh)
  watch(doubts, () => selected.value && recheck())
  onReturn(() => selected.value && recheck())

  // `??` matters here: a requested 0 means off and must not fall through to the mode that is still
  // active.
  const switchBoxActive = computed(() => requestedMode.value ?? mode.data)
  const goGuardRecord = ({ comId, tabletId }: PhoneHousehold) => page.open('guardRecord', { comId, tabletId })

  return { households, selected, selectedId, mode, switchBoxActive, changeGuardStatus, goGuardRecord }
}
