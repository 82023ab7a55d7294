/*
 * Lets a resident enter and send a gas meter reading for one household and its period. data holds
 * both as a pair, and loading, switching and re-reading replace it as a whole. The watcher on data
 * then decides whether the field keeps what was typed or takes the host's value. enter records the
 * typed text in the draft, and send may ask about a falling reading before submit checks the
 * host's state again and sends. communityId has to be set before load, as the households are
 * filtered by it.
 */
import { computed, ref, watch } from 'vue'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { $fullChar2halfChar } from '@/base/formats'
import { appEditGasValue, gasGasInfoAndLastTime, type GasPeriod } from '@/backend/endpoints/communityTools'
import { appGetUserCommunityTabletList } from '@/backend/endpoints/households'
import { dataOf, listFrom, type Id } from '@/backend/http'
import type { HouseholdTablet } from '@/backend/records/households'
import { chooseAction } from '@/device/dialogs/pickers'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { NotSent } from '@/shell/dialogs/outcomes'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { keepDraft } from '@/shell/forms/keepDraft'
import { useAction } from '@/shell/page/useAction'
import { useAgreement } from '@/shell/page/useAgreement'
import { useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from './texts'

/**
 * One to five digits: 00042 passes, while 123456, 12.5 and an empty text do not.
 */
const isReading = (text: string) => /^\d{1,5}$/.test(text)

/** A household and its period always change together, so that a reading can't go to another household. */
async function readPeriod(household: HouseholdTablet) {
  const answer = await gasGasInfoAndLastTime({ ComId: household.id, TabletId: household.tablet_id })
  return { household, period: answer.Data ?? null }
}

/** The household and the period that a reading is for. */
const placeOf = (shown: Awaited<ReturnType<typeof readPeriod>> | null) =>
  `${shown?.household.tablet_id}/${shown?.period?.Id}`

/**
 * A missing period or value gives an empty text, but a reading of 0 gives '0'.
 */
const valueOf = (period: GasPeriod | null | undefined) => String(period?.Detail?.Value ?? '')

/** `notifiedPeriodId` is the period that the push notification was about, if one opened the page. */
export function useGasReading(notifiedPeriodId?: string) {
  const page = usePageNavigation()
  const communityId = ref('')
  const households = ref<HouseholdTablet[]>([])
  const gasNo = ref('')
  const isEdited = ref(false)
  /** What the host had when the field was filled. */
  let opened = { gasNo: '' }
  /** What is typed, and where it belongs. */
  const { state: draft } = keepDraft('gasReading', () => ({ gasNo: '', place: '', opened }))

  // A reload stays with the household on the screen. The list is fetched only while none is shown.
  async function readShownHousehold(): ReturnType<typeof readPeriod> {
    if (household.value) return readPeriod(household.value)
    const all = listFrom(await appGetUserCommunityTabletList({ code: $getLocalStorageControl('code') }))
    households.value = all.filter(({ id }: { id: Id }) => String(id) === communityId.value)
    // The slash keeps tablet 1 from matching a draft for tablet 12, whose place starts with '12/'.
    // An empty place matches none, and the first household is used.
    const typedFor = households.value.find(({ tablet_id }) => draft.place.startsWith(`${tablet_id}/`))
    const shown = typedFor ?? households.value[0]
    if (!shown) throw new Error('No household in this community')
    return readPeriod(shown)
  }

  // The load must not start at once, because readShownHousehold uses household, which is declared
  // below.
  const { data, waiting, failure, load } = useLoad(readShownHousehold, null, {
    immediate: false,
    onError: () => page.failAndBack(),
  })
  const household = computed(() => data.value?.household)
  const period = computed(() => data.value?.period)

  /** When the form opens again. What the host has by now is no draft. */
  function takeUpDraft() {
    // The place names the period too, so text typed for an earlier period is not taken up for the
    // next one.
    if (draft.place !== placeOf(data.value) || draft.gasNo === valueOf(period.value)) return false
    gasNo.value = draft.gasNo
    // Restored with the text, so that submit compares the host's value with the one the resident
    // saw while typing.
    opened = draft.opened
    return (isEdited.value = true)
  }

  // The cases build on each other: a first load may take up the draft, a reload of the same period
  // keeps edited text, and everything else fills the field from the host.
  watch(data, (_, before) => {
    if (!before && takeUpDraft()) return
    // Comparing the objects is enough, as a reload passes the same household through readPeriod.
    // After a switch they differ, and the typed text is replaced without an alert.
    if (isEdited.value && before?.household === household.value) {
      if (before?.period?.Id === period.value?.Id) return // a reload keeps what the user has typed
      $alert({ alertTitle: t('General.ChangedTitle'), alertText: t('CommunityGas.HasUpdated') })
    }
    gasNo.value = valueOf(period.value)
    opened = { gasNo: gasNo.value }
    isEdited.value = false
    // Without a place the old text can't be taken up as a draft later.
    draft.place = ''
    // Told on the first load only, or later reloads would repeat it.
    const isOutdated = notifiedPeriodId && period.value && String(period.value.Id) !== notifiedPeriodId
    if (isOutdated && !before) $showToast(t('CommunityGas.HasUpdated'))
  })

  /** Takes what was typed or pasted, and returns what the field should show. */
  function enter(text: string) {
    const digits = $fullChar2halfChar(text).trim()
    if (digits && !isReading(digits)) $alert(t('CommunityGas.CheckNumAlert'))
    // Emptying the field is an edit as well, so a reload of the same period doesn't fill it again.
    isEdited.value = true
    gasNo.value = isReading(digits) ? digits : ''
    // An empty field stores an empty place, which leaves no draft behind.
    Object.assign(draft, { gasNo: gasNo.value, place: gasNo.value && placeOf(data.value), opened })
    return gasNo.value
  }

  // The host's own value can't be sent back untouched, as it takes an edit first.
  const canSend = computed(() => isEdited.value && isReading(gasNo.value))

  const { withChanges } = useAgreement<typeof opened>({
    async read() {
      const shown = data.value
      // Replacing data also runs the watcher, which keeps the typed text as long as the period is
      // the same.
      if (shown) data.value = await readPeriod(shown.household)
      if (shown?.period?.Id !== period.value?.Id) throw new NotSent() // the watcher has told the user
      return { gasNo: valueOf(period.value) }
    },
    facts: (reading) => [{ label: t('CommunityGas.CurrentCount'), value: reading.gasNo }],
  })

  const { run: submit, busy } = useAction(
    async () => {
      // Held from before the first await, so that the request names the household and period the
      // reading was typed for.
      const shown = data.value
      if (!shown?.period) return
      const reading = await withChanges(opened, { gasNo: gasNo.value })
      const request = {
        device_sn: $getLocalStorageControl('code'),
        com_id: communityId.value,
        tablet_id: shown.household.tablet_id,
        g_id: shown.period.Id,
        g_value: reading.gasNo,
      }
      const { status } = dataOf(await whileWaiting(appEditGasValue({ jsonStr: JSON.stringify([request]) })))
      if (status !== 'success') return showFailure
      // Cleared before data is replaced. Otherwise the watcher would see an edit in the same
      // period and keep the typed text instead of the host's value.
      isEdited.value = false
      // The reading is already accepted here, so a failed re-read keeps the old data and doesn't
      // turn success into an error.
      data.value = await readPeriod(shown.household).catch(() => shown)
      return () => $alert(t('CommunityGas.RegisterSuccess'))
    },
    { errors: { default: showFailure, offline: showFailure } },
  )

  // A function declaration, because the options of useAction above use it before this line runs.
  function showFailure() {
    $alert(t('CommunityGas.RegisterError'))
  }

  async function send() {
    if (!canSend.value) return
    const previous = period.value?.Previous
    const previousValue = previous?.Detail?.Value
    // Asks only about a lower reading: 1205 after 1250 does, 1250 again does not. The negation
    // lets a previous value that isn't a number go straight to submit.
    if (!previous || !(Number(gasNo.value) < Number(previousValue))) return submit()
    const question = {
      confirmTitle: `${t('CommunityGas.AlertContent')}${previousValue}(${previous.Ym}${t('CommunityGas.Period')})`,
      confirmText: t('CommunityGas.AlertTitle1') + gasNo.value + t('CommunityGas.AlertTitle2'),
      confirmButton: t('CommunityGas.AlertButton1') + gasNo.value,
      cancelButton: t('CommunityGas.AlertButton2'),
    }
    if (await $confirm(question)) await submit()
  }

  const { run: switchHousehold } = useAction(
    async () => {
      const index = await chooseAction({
        title: t('CommunityGas.SelectTabletTitle'),
        options: households.value.map(({ tablet_note }) => tablet_note),
        cancel: t('CommunityGas.SelectTabletButton'),
      })
      // Without a choice the index becomes -1, which finds no household.
      const chosen = households.value[index ?? -1]
      // Choosing the household already shown reads nothing, so the typed text stays.
      if (chosen && chosen.tablet_id !== household.value?.tablet_id) data.value = await whileWaiting(readPeriod(chosen))
    },
    { busy },
  )

  return { communityId, household, period, gasNo, canSend, waiting, failure, load, enter, send, switchHousehold }
}
