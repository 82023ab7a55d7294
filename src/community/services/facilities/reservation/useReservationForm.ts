import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { listOf } from '@/base/data'
import {
  facilitiesGetFacilitiesList,
  facilitiesGetReservationInfo,
  type FacilityEntry,
  type ReservationSlot,
} from '@/backend/endpoints/facilities'
import { listFrom } from '@/backend/http'
import { pickFromList } from '@/device/dialogs/pickers'
import { $alert } from '@/shell/dialogs/dialogs'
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

interface Choice {
  from: string
  to: string
  people: number
}

/** Undefined if the slots no longer offer the choice. */
function findRange(slots: ReservationSlot[], { from, to, people }: Choice): TimeRange | undefined {
  const startIndex = slots.findIndex(({ timeStr }) => timeStr === from)
  const endIndex = slots[startIndex]?.endTime.findIndex((end) => end.timeStr === to && end.people >= people) ?? -1
  return endIndex < 0 ? undefined : { startIndex, endIndex }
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

  /** The first time that isn't full is proposed, none on a fully booked day. */
  const range = computed<TimeRange>(() => {
    const startIndex = slots.data.findIndex(({ endTime }) => endTime[0]?.people)
    return chosenRange.value ?? { startIndex, endIndex: 0 }
  })

  /** What to choose again once the slots have been read. */
  let kept: Choice | undefined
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
  const choice = computed<Choice | undefined>(
    () => start.value && end.value && { from: start.value.timeStr, to: end.value.timeStr, people: people.value },
  )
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
    const wanted = choice.value ?? kept
    void households.load()
    const loading = loadSlots()
    kept = wanted
    await loading
    if (!kept || slots.waiting || slots.failure) return
    const { from, to, people } = kept
    const found = findRange(slots.data, kept)
    kept = undefined
    if (!found) return $alert(t('FacilityReservation.ChoiceGone', { time: `${from}-${to}`, people }))
    chosenRange.value = found
    chosenPeople.value = people
    isPicked = true
  }

  /** Others may have booked the time since the slots were read. */
  const isStillFree = async () => !!choice.value && !!findRange(await readSlots(), choice.value)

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
    isStillFree,
    load,
    loadSlots,
    selectDate,
    confirmSelectedTime,
    selectPeople,
  })
}

export type ReservationForm = ReturnType<typeof useReservationForm>
