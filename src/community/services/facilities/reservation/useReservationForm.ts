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

/** By its times, as their places in the list change while others book. */
export interface TimeRange {
  from: string
  to: string
}

interface Choice extends TimeRange {
  people: number
  /** Nobody has chosen it, so it means nothing on another date. */
  isProposed?: boolean
}

/** Finds a start slot and one of its end options. Undefined if the slots no longer offer the choice. */
function findRange(slots: ReservationSlot[], { from, to, people }: Choice) {
  const startIndex = slots.findIndex(({ timeStr }) => timeStr === from)
  const endIndex = slots[startIndex]?.endTime.findIndex((end) => end.timeStr === to && end.people >= people) ?? -1
  return endIndex < 0 ? undefined : { startIndex, endIndex }
}

/** The choices of a booking, and what they cost. */
export function useReservationForm(comId: string, known: FacilityEntry, firstDate: string) {
  const facility = shallowRef(known)
  const households = reactive(useHouseholdPoints(comId))
  const date = ref(firstDate)
  const chosen = ref<Choice>()
  const wantsCash = ref(false)

  async function readSlots() {
    const rows = listFrom(await facilitiesGetReservationInfo({ pf_id: facility.value.pf_id, targetDate: date.value }))
    return rows.map((row) => ({ ...row, endTime: listOf(row.endTime) })).filter(({ endTime }) => endTime.length)
  }

  // Not reloaded with the other pages: the proposed time could change unnoticed.
  const slots = reactive(useLoad(readSlots, [], { immediate: false, reloads: false }))

  /** Without a choice, the first time that isn't full is proposed, none on a fully booked day. */
  const range = computed(() => {
    const firstFree = slots.data.findIndex(({ endTime }) => endTime[0]?.people)
    return (chosen.value && findRange(slots.data, chosen.value)) ?? { startIndex: firstFree, endIndex: 0 }
  })
  const start = computed(() => slots.data[range.value.startIndex])
  const end = computed(() => start.value?.endTime[range.value.endIndex])
  const units = computed(() => (end.value ? range.value.endIndex + 1 : 0))
  const people = computed(() => (end.value ? (chosen.value?.people ?? 1) : 0))
  const shown = computed<Choice | undefined>(
    () => start.value && end.value && { from: start.value.timeStr, to: end.value.timeStr, people: people.value },
  )
  const estimate = computed(() => {
    const total = calculateUsedTotalPoint(facility.value, units.value, people.value)
    return calculateRemainPoint(facility.value, total, households.balances, wantsCash.value)
  })

  /** Otherwise another time could be proposed unnoticed once the slots are read again. */
  const keepShown = () => (chosen.value ??= shown.value && { ...shown.value, isProposed: true })

  /** Gives up a choice that is no longer offered. Returns the sentence that says so. */
  function dropIfGone() {
    if (!chosen.value || findRange(slots.data, chosen.value)) return undefined
    const { from, to, people } = chosen.value
    chosen.value = undefined
    return t('FacilityReservation.ChoiceGone', { time: `${from}-${to}`, people })
  }

  /**
   * The facility may have another price by now, the family may have spent points, and others may have booked the time.
   * Resolves to a sentence if what is on the screen can't be booked any more.
   */
  async function readEstimate() {
    keepShown()
    const [facilities, currentSlots] = await Promise.all([
      facilitiesGetFacilitiesList({ com_id: comId }).then(listFrom),
      readSlots(),
      households.readNow(),
    ])
    const current = facilities.find(({ pf_id }) => String(pf_id) === String(known.pf_id))
    if (!current) return t('FacilityReservation.NotOffered')
    facility.value = current
    slots.data = currentSlots
    return dropIfGone() ?? estimate.value
  }

  /** Drops the slots at once, so that those of another date can never be booked. */
  async function loadSlots() {
    slots.data = []
    await slots.load()
    const goneText = !slots.waiting && !slots.failure && dropIfGone()
    if (goneText) $alert(goneText)
  }

  function load() {
    keepShown()
    void households.load()
    return loadSlots()
  }

  function proposeTime() {
    chosen.value = undefined
    return loadSlots()
  }

  const basis = () => JSON.stringify([shown.value, households.selected?.Tablet_id, households.balances])
  watch(basis, () => (wantsCash.value = false), { flush: 'sync' })

  async function selectDate() {
    const picked = await pickBookingDate(facility.value, date.value)
    if (!picked) return
    date.value = picked
    if (chosen.value?.isProposed) chosen.value = undefined
    void loadSlots()
  }

  function confirmSelectedTime(time: TimeRange) {
    const choice = { ...time, people: people.value }
    chosen.value = findRange(slots.data, choice) ? choice : { ...time, people: 1 }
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
    if (picked && shown.value) chosen.value = { ...shown.value, people: Number(picked) }
  }

  return reactive({
    comId,
    facility,
    households,
    slots,
    date,
    shown,
    start,
    end,
    units,
    people,
    wantsCash,
    estimate,
    readEstimate,
    load,
    proposeTime,
    selectDate,
    confirmSelectedTime,
    selectPeople,
  })
}

export type ReservationForm = ReturnType<typeof useReservationForm>
