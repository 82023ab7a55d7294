import { computed, reactive, ref, watch } from 'vue'
import { listOf } from '@/base/data'
import { getCommunityService } from '@/backend/endpoints/communities'
import { tabletGuardSetting, type GuardMode } from '@/backend/endpoints/households'
import { dataOf, requireSuccess, type Id } from '@/backend/http'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { onReturn } from '@/shell/page/onReturn'
import { useAction } from '@/shell/page/useAction'
import { onReloadPages, useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { findHousehold, readHouseholds, type GuardHousehold } from './guardHouseholds'
import { modeChange, readGuardMode, type ArmedMode } from './modes'
import { t } from './texts'

const guardService = 22

async function readGuardHouseholds() {
  const { CommunityServices } = dataOf(await getCommunityService({ CommunityServiceTypeId: guardService }))
  const enabled = listOf(CommunityServices).flatMap(({ comId, isCheck }) => (isCheck ? [String(comId)] : []))
  const households = (await readHouseholds()).filter(({ comId }) => enabled.includes(comId))
  if (!households.length) throw new Error('No household has the guard service')
  return households
}

const alertNoResponse = (onClose?: () => unknown) =>
  $alert({ alertTitle: t('Guard.ErrorAlertTitle'), alertText: t('Guard.ErrorAlertText') }, onClose)

export function useGuard(firstTabletId?: Id) {
  const page = usePageNavigation()
  const selectedId = ref(firstTabletId)
  /** The mode that the switches show while it is being confirmed and sent. */
  const requestedMode = ref<GuardMode | null>(null)
  /** Only a look at the records leaves the mode as it was read. */
  let isStillCurrent = false

  const alertAndLeave = () => page.backIfOffline() || page.whenSettled(() => alertNoResponse(page.back))

  const byHand = { immediate: false, reloads: false }
  const households = reactive(useLoad(readGuardHouseholds, [], { ...byHand, onError: alertAndLeave }))
  const selected = computed(() => findHousehold(households.data, selectedId.value) ?? households.data[0])

  const mode = reactive(
    useLoad(async () => (selected.value ? readGuardMode(selected.value) : null), null, {
      ...byHand,
      key: () => selected.value?.tabletId,
      onError: alertAndLeave,
    }),
  )
  watch(() => households.data, mode.load)

  /** For when the unit may have changed: its mode is unknown until it has been read again. */
  function recheck() {
    mode.data = null
    return mode.reload()
  }
  onReloadPages(() => selected.value && recheck())

  const { run: postGuard } = useAction(
    async ({ comId, tabletId }: GuardHousehold, GuardType: GuardMode) => {
      requireSuccess(await tabletGuardSetting({ ComId: comId, TabletId: tabletId, GuardType }))
      mode.data = GuardType
    },
    {
      spinner: true,
      errors: {
        unknown: () => reloadToCheck(t('Guard.MayHaveChanged')),
        default: () => alertNoResponse(),
      },
    },
  )

  const { run: changeGuardStatus, busy: isChanging } = useAction(async (tapped: ArmedMode) => {
    const household = selected.value
    if (!household || mode.data === null) return
    const { mode: next, ...question } = modeChange(mode.data, tapped)
    requestedMode.value = next
    if (await $confirm(question)) await postGuard(household, next)
    requestedMode.value = null
  })

  const { isInFront } = usePageEvents({
    pageBeforeIn() {
      if (!selected.value) void households.load()
      else if (!isStillCurrent) void recheck() // closing the alarms on the page above disarms the unit
      isStillCurrent = false
    },
  })
  onReturn(() => {
    isStillCurrent = false
    if (isInFront.value && selected.value && !isChanging.value) void recheck()
  })

  const switchBoxActive = computed(() => requestedMode.value ?? mode.data)

  function goGuardRecord({ comId, tabletId }: GuardHousehold) {
    isStillCurrent = true
    page.open('guardRecord', { comId, tabletId })
  }

  return { households, selected, selectedId, mode, switchBoxActive, changeGuardStatus, goGuardRecord }
}
