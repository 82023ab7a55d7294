import { computed, reactive, ref, watch } from 'vue'
import { listOf } from '@/base/data'
import { getCommunityService } from '@/backend/endpoints/communities'
import { tabletGuardSetting, type GuardMode } from '@/backend/endpoints/households'
import { dataOf, isRefusal, requireSuccess, type Id } from '@/backend/http'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { findHousehold, readHouseholds, type GuardHousehold } from './households'
import { modeChange, readGuardMode, type ArmedMode } from './modes'
import { t } from './texts'

const guardService = 22

async function readGuardHouseholds() {
  const { CommunityServices } = dataOf(await getCommunityService({ CommunityServiceTypeId: guardService }))
  const enabled = listOf(CommunityServices).flatMap(({ comId, isCheck }) => (isCheck ? [comId] : []))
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
  let isRechecking = false

  const alertAndLeave = () => page.backIfOffline() || page.whenSettled(() => alertNoResponse(page.back))

  const households = reactive(useLoad(readGuardHouseholds, [], { immediate: false, onError: alertAndLeave }))
  const selected = computed(() => findHousehold(households.data, selectedId.value) ?? households.data[0])

  const mode = reactive(
    useLoad(async () => (selected.value ? readGuardMode(selected.value) : null), null, {
      immediate: false,
      key: () => selected.value?.tabletId,
      onError: () => isRechecking || alertAndLeave(),
    }),
  )
  watch(() => households.data, mode.load)

  usePageEvents({ pageBeforeIn: () => households.data.length || households.load() })

  /** Without a response the unit may have changed or not, so its mode is unknown until it has been read again. */
  async function recheck() {
    isRechecking = true
    mode.data = null
    await mode.load()
    isRechecking = false
  }

  const { run: postGuard } = useAction(
    async ({ comId, tabletId }: GuardHousehold, GuardType: GuardMode) => {
      try {
        requireSuccess(await tabletGuardSetting({ ComId: comId, TabletId: tabletId, GuardType }))
        mode.data = GuardType
      } catch (error) {
        if (!isRefusal(error)) void recheck()
        throw error
      }
    },
    { spinner: true, errors: { default: () => alertNoResponse() } },
  )

  const { run: changeGuardStatus } = useAction(async (tapped: ArmedMode) => {
    const household = selected.value
    if (!household || mode.data === null) return
    const { mode: next, ...question } = modeChange(mode.data, tapped)
    requestedMode.value = next
    await $confirm(question, () => postGuard(household, next)).finally(() => (requestedMode.value = null))
  })

  const switchBoxActive = computed(() => requestedMode.value ?? mode.data)
  const goGuardRecord = ({ comId, tabletId }: GuardHousehold) => page.open('guardRecord', { comId, tabletId })

  return { households, selected, selectedId, mode, switchBoxActive, changeGuardStatus, goGuardRecord }
}
