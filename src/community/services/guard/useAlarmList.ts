import { computed, reactive, ref } from 'vue'
import { privateBAAlertEventClose } from '@/backend/endpoints/alerts'
import { requireSuccess, type Id } from '@/backend/http'
import { useOpenAlarms } from '@/backend/live/openAlarms'
import { useAppStore } from '@/backend/store/appStore'
import { memberState } from '@/backend/store/state'
import { onPushAbout } from '@/navigation/push/pushedChanges'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { onReturn } from '@/shell/page/onReturn'
import { useAction } from '@/shell/page/useAction'
import { onReloadPages, useLoad } from '@/shell/page/useLoad'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { readAlarmHouseholds, readAlarms } from './alarms'
import { findHousehold, type GuardHousehold } from './guardHouseholds'
import { readGuardMode } from './modes'
import { t } from './texts'

/** The page is rebuilt on the way back from the guard history, so its household is kept here. */
const [lastTabletId, setLastTabletId] = memberState<Id | undefined>(undefined)

const closeErrors = {
  400021: () =>
    $alert({
      alertTitle: t('CloudMachine.CloseFail'),
      alertText: t('CloudMachine.NoResponsePleaseManualClose'),
      confirmButton: t('CloudMachine.Confirm'),
    }),
  default: () =>
    $alert({
      alertTitle: t('CloudMachine.RemoteCloseFail'),
      alertText: t('CloudMachine.ReTryOrManualClose'),
      confirmButton: t('CloudMachine.Back'),
    }),
}

export function useAlarmList(firstTabletId?: Id) {
  const store = useAppStore()
  const page = usePageNavigation()
  const selectedId = ref(firstTabletId)

  const households = reactive(useLoad(readAlarmHouseholds, [], { immediate: false }))
  const selected = computed(() => findHousehold(households.data, selectedId.value) ?? households.data[0])

  /** Part of the key, so that a reload clears what was shown: an outdated mode or "safe" must not stay. */
  const reloads = ref(0)
  const options = { immediate: false, reloads: false, key: () => [selected.value?.tabletId, reloads.value] }

  const mode = reactive(
    useLoad(async () => (selected.value?.isGuardEnabled ? readGuardMode(selected.value) : null), null, {
      ...options,
      onError: () => store.onLineType && page.whenSettled(() => $alert({ alertTitle: t('Guard.ErrorAlertTitle') })),
    }),
  )
  const alarms = usePagedLoad(
    async (MaxId?: Id) => (selected.value ? readAlarms(selected.value.tabletId, MaxId) : { items: [], next: null }),
    { ...options, id: ({ Id }) => Id },
  )

  async function readAgain(how: 'load' | 'reload') {
    if (!selected.value) await households[how]()
    if (!selected.value) return
    reloads.value++
    await Promise.all([mode[how](), alarms[how]()])
  }
  const reload = () => readAgain('load')

  const { isInFront } = usePageEvents({
    pageBeforeIn({ direction }) {
      if (direction === 'backward' && !selected.value) selectedId.value = lastTabletId.value ?? firstTabletId
      void reload()
    },
    pageBeforeOut: () => setLastTabletId(selected.value?.tabletId),
  })

  onPushAbout(
    ['BA-alert'],
    ({ TabletId }) => isInFront.value && TabletId === String(selected.value?.tabletId) && reload(),
  )
  onReloadPages(() => isInFront.value && readAgain('reload'))
  onReturn(() => isInFront.value && reload())

  const goToGuard = ({ tabletId, comId }: GuardHousehold) => page.open('guard', {}, { query: { tabletId, comId } })

  /** Whoever believes that the home is still armed would leave it open. */
  async function warnOfDisarmedHome() {
    const household = selected.value
    const isAsked = await offerToCheck(t('CloudMachine.GoToSetting'), t('CloudMachine.MayBeDisarmed'))
    if (isAsked && household) goToGuard(household)
  }

  const { run: close } = useAction(
    async (household: GuardHousehold) => {
      requireSuccess(await privateBAAlertEventClose({ TabletId: household.tabletId }))
      void useOpenAlarms().read()
      void reload()
      const question = {
        confirmTitle: t('CloudMachine.ClosedAlarm'),
        confirmText: t('CloudMachine.PleaseResetSecurity'),
        confirmButton: t('CloudMachine.GoToSetting'),
        cancelButton: t('CloudMachine.Later'),
      }
      return async () => (await $confirm(question)) && goToGuard(household)
    },
    { spinner: true, errors: { ...closeErrors, unknown: warnOfDisarmedHome } },
  )

  const { run: closeAllAlarm } = useAction(async (household: GuardHousehold) => {
    const question = {
      confirmTitle: t('CloudMachine.CheckCloseAlarm'),
      confirmText: t('CloudMachine.CheckSafe'),
      confirmButton: t('CloudMachine.CloseAlarm'),
      cancelButton: t('CloudMachine.NotCloseAlarm'),
    }
    if (await $confirm(question)) await close(household)
  })

  return { households, selected, selectedId, mode, alarms, reload, goToGuard, closeAllAlarm }
}
