import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { listOf } from '@/base/data'
import {
  facilitiesGetFacilitiesList,
  facilitiesGetReservationInfo,
  type FacilityEntry,
} from '@/backend/endpoints/facilities'
import { listFrom } from '@/backend/http'
import { pickFromList } from '@/device/dialogs/pickers'
import { $alert, $showToast } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { pickBookingDate } from '../pickBookingDate'
import { t } from '../texts'
import { calculateRemainPoint, calculateUsedTotalPoint } from './bookingPoints'
import { useHouseholdPoints } from './useHouseholdPoints'

/** Indexes of a start slot and of one of its end options. */
export interface TimeRange {
  startIndex: number
  endIndex: number
}

/** The choices of a booking, and what they cost. */
export function useReservationForm(comId: string, known: FacilityEntry, firstDate: string) {
  const facility = shallowRef(known)
  const households = reactive(useHouseholdPoints(comId))
  const date = ref(firstDate)
  const chosenRange = ref<TimeRange>()
  const chosenPeople = ref(1)
  const wantsCash = ref(false)

  async function readSlots() {
    const rows = listFrom(await facilitiesGetReservationInfo({ pf_id: facility.value.pf_id, targetDate: date.value }))
    return rows.map((row) => ({ ...row, endTime: listOf(row.endTime) })).filter(({ endTime }) => endTime.length)
  }

  // Not reloaded with the other pages: the chosen range would become another time.
  const slots = reactive(useLoad(readSlots, [], { immediate: false, reloads: false }))

  /** The first time that isn't full is proposed. */
  const range = computed<TimeRange>(() => {
    const firstFree = slots.data.findIndex(({ endTime }) => endTime[0]?.people)
    return chosenRange.value ?? { startIndex: Math.max(firstFree, 0), endIndex: 0 }
  })

  /** What to choose again once the slots have been read. */
  let kept: { from: string; to: string; people: number } | undefined
  /** Not the proposed time and one person. */
  let isPicked = false

  /** Drops the slots at once, so that those of another date can never be booked. */
  function loadSlots() {
    kept = undefined
    isPicked = false
    slots.data = []
    chosenRange.value = undefined
    chosenPeople.value = 1
    return slots.load()
  }

  const start = computed(() => slots.data[range.value.startIndex])
  const end = computed(() => start.value?.endTime[range.value.endIndex])
  const units = computed(() => (end.value ? range.value.endIndex + 1 : 0))
  const people = computed(() => (end.value ? chosenPeople.value : 0))
  const estimate = computed(() => {
    const total = calculateUsedTotalPoint(facility.value, units.value, people.value)
    return calculateRemainPoint(facility.value, total, households.balances, wantsCash.value)
  })

  /**
   * The facility may have another price by now, and the family may have spent points. Resolves to null if it can't be
   * booked any more.
   */
  async function readEstimate() {
    const [facilities] = await Promise.all([
      facilitiesGetFacilitiesList({ com_id: comId }).then(listFrom),
      households.readNow(),
    ])
    const current = facilities.find(({ pf_id }) => String(pf_id) === String(known.pf_id))
    if (!current) return null
    facility.value = current
    return estimate.value
  }

  /** Keeps the choice while its slot exists, and says so when it doesn't. */
  async function load() {
    const isChosen = start.value && end.value
    const choice = isChosen ? { from: start.value.timeStr, to: end.value.timeStr, people: people.value } : kept
    void households.load()
    const loading = loadSlots()
    kept = choice
    await loading
    if (!kept || slots.waiting || slots.failure) return
    const { from, to, people: wanted } = kept
    kept = undefined
    const startIndex = slots.data.findIndex(({ timeStr }) => timeStr === from)
    const ends = slots.data[startIndex]?.endTime ?? []
    const endIndex = ends.findIndex((slot) => slot.timeStr === to && slot.people >= wanted)
    if (endIndex < 0) return $alert(t('FacilityReservation.ChoiceGone', { time: `${from}-${to}`, people: wanted }))
    chosenRange.value = { startIndex, endIndex }
    chosenPeople.value = wanted
    isPicked = true
  }

  const payer = () => JSON.stringify([households.selected?.Tablet_id, households.balances])
  watch([end, people, payer], () => (wantsCash.value = false), { flush: 'sync' })

  async function selectDate() {
    const picked = await pickBookingDate(facility.value, date.value)
    if (!picked) return
    date.value = picked
    void (kept || isPicked ? load() : loadSlots())
  }

  function confirmSelectedTime(chosen: TimeRange) {
    chosenRange.value = chosen
    isPicked = true
    if (chosenPeople.value > (end.value?.people ?? 0)) chosenPeople.value = 1
  }

  async function selectPeople() {
    if (!end.value) return
    if (end.value.people < 1) return $showToast(t('FacilityReservation.PeopleFull'))
    const picked = await pickFromList({
      title: t('FacilityReservation.PleaseChoosePeopleNumber'),
      items: Array.from({ length: end.value.people }, (_, index) => ({
        value: String(index + 1),
        text: t('FacilityReservation.People', { people: index + 1 }),
      })),
      selected: String(people.value),
      done: t('General.Finish'),
    })
    if (!picked) return
    chosenPeople.value = Number(picked)
    isPicked = true
  }

  return reactive({
    comId,
    facility,
    households,
    slots,
    date,
    range,
    start,
    end,
    units,
    people,
    wantsCash,
    estimate,
    readEstimate,
    load,
    loadSlots,
    selectDate,
    confirmSelectedTime,
    selectPeople,
  })
}

export type ReservationForm = ReturnType<typeof useReservationForm>
