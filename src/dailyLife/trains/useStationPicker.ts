import { computed, reactive, ref, shallowRef } from 'vue'
import type { County } from './stations'
import type { Trip } from './timetable'

/** A list of the popup: the counties, or with `county` its stations. */
interface Step {
  side: keyof Trip
  county?: County
}

/** The steps of choosing stations into `trip`. Back returns to the step before. */
export function useStationPicker(trip: Trip) {
  const isOpen = ref(false)
  const steps = shallowRef<Step[]>([])
  const step = computed((): Step => steps.value.at(-1) ?? { side: 'departure' })
  /** Until a trip is complete, choosing the departure leads on to the arrival. */
  let firstTime = true

  const advance = (next: Step) => (steps.value = [...steps.value, next])

  function selectRecord({ departure, arrival }: Trip) {
    Object.assign(trip, { departure, arrival })
    firstTime = false
    isOpen.value = false
  }

  return reactive({
    isOpen,
    step,
    selectRecord,
    selectCity: (county: County) => advance({ ...step.value, county }),

    reset(lastTrip?: Trip) {
      firstTime = true
      if (lastTrip) selectRecord(lastTrip)
    },

    open(side: keyof Trip) {
      steps.value = [{ side }]
      isOpen.value = true
    },

    selectStation(id: string) {
      const { side } = step.value
      trip[side] = id
      if (side === 'arrival') firstTime = false
      if (firstTime) advance({ side: 'arrival' })
      else isOpen.value = false
    },

    back() {
      if (steps.value.length > 1) steps.value = steps.value.slice(0, -1)
      else isOpen.value = false
    },
  })
}

export type StationPicker = ReturnType<typeof useStationPicker>
