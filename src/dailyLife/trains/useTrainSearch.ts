/*
 * Holds the state of the train search page: the chosen trip, time and type, the station list and
 * the records of earlier searches. The station picker writes straight into the same reactive
 * selection that the search reads. On entering, the page refreshes the time and records; a
 * confirmed selection is checked first, then searched as a copy, and the trains found are handed
 * over to the results page.
 */
import { reactive, ref } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { recordsOf } from '@/base/data'
import { startOfDay } from '@/base/dates'
import { getStation } from '@/backend/endpoints/railway'
import { ApiFailure, dataOf } from '@/backend/http'
import { pickDate } from '@/device/dialogs/pickers'
import { $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { deleteRecord, readRecords } from './searchRecords'
import { handOverResult, searchTrains } from './searchTrains'
import { getStationName, groupByCounty } from './stations'
import { t } from './texts'
import { selectionError, type Selection, type Trip } from './timetable'
import { useStationPicker } from './useStationPicker'

async function readCounties() {
  const counties = groupByCounty(recordsOf(dataOf(await getStation())))
  // An empty list counts as a failure, so it reaches onError like a failed request instead of
  // leaving a picker with no choices.
  if (!counties.length) throw new Error('The station list is empty')
  return counties
}

const isSignatureRefused = (error: unknown) =>
  error instanceof ApiFailure && 'message' in error.data && error.data.message === 'HMAC signature does not match'

export function useTrainSearch() {
  const { open, toastAndBack } = usePageNavigation()
  const selectedData = reactive<Selection>({ departure: '', arrival: '', time: new Date(), type: 'all' })
  const picker = useStationPicker(selectedData)
  const records = ref<Trip[]>([])

  const stations = useLoad(readCounties, [], {
    onError: (error) =>
      isSignatureRefused(error)
        ? toastAndBack(t('TrainTime.GetStationsTimeout'), 600)
        : toastAndBack(t('TrainTime.GetStationsError')),
  })
  // An empty id, as before a station is chosen, comes back as it is without a lookup.
  const stationName = (id: string) => id && getStationName(stations.data.value, id)
  const tripName = ({ departure, arrival }: Trip, between = ' → ') =>
    [departure, arrival].map((id) => t('TrainTime.Station', { name: stationName(id) })).join(between)

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('trainTime')
      // At 10:00 a time of 09:00 becomes 10:00, while 14:00 stays.
      selectedData.time = new Date(Math.max(Date.now(), selectedData.time.getTime())) // keeps a later one that was chosen
      records.value = readRecords()
      // A departure already chosen survives a return to the page. Without any record, reset only
      // makes the picker lead from departure to arrival again.
      if (!selectedData.departure) picker.reset(records.value[0])
    },
    pageBeforeOut: () => (picker.isOpen = false),
  })

  function removeRecord(trip: Trip) {
    deleteRecord(trip)
    records.value = readRecords()
    $showToast(t('TrainTime.SetRecordSuccess'))
  }

  function selectTrip({ departure, arrival }: Trip) {
    Object.assign(selectedData, { departure, arrival })
  }

  // Both old values are read into a new object before either is assigned, so neither overwrites
  // the other.
  const switchStation = () => selectTrip({ departure: selectedData.arrival, arrival: selectedData.departure })

  async function showTimeSelect() {
    const picked = await pickDate({
      mode: 'datetime',
      date: selectedData.time,
      min: new Date(startOfDay(Date.now())),
      title: t('TrainTime.SelectTime'),
      done: t('TrainTime.SelectTimeFinish'),
      cancel: t('TrainTime.SelectTimeCancel'),
    })
    // Closing the dialog without a choice leaves the time unchanged.
    if (picked) selectedData.time = picked
  }

  const { run: search } = useAction(
    async (selection: Selection) => {
      const found = await searchTrains(selection, new Date())
      // Comes before the outcome is looked at, so the records are refreshed for a message as well
      // as for trains.
      records.value = readRecords()
      // A string is a message for the user; anything else is the list of trains.
      if (typeof found === 'string') return () => $showToast(found)
      return () => {
        // Must precede the opening, so that the result is in place when the results page starts.
        handOverResult({ validResultList: found, selectedData: selection, title: tripName(selection) })
        open('trainTimeResult')
      }
    },
    {
      spinner: true,
      cooldown: 500,
      errors: { default: () => $showToast(t('TrainTime.ComfirmSearchAlertOtherError')) },
    },
  )

  function confirmSearch() {
    const error = selectionError(selectedData, new Date())
    // The copy fixes what is searched: changes made on the page meanwhile reach neither the title
    // nor the data handed over.
    return error ? $showToast(error) : search({ ...selectedData })
  }

  return {
    stations: reactive(stations),
    selectedData,
    picker,
    records,
    stationName,
    tripName,
    removeRecord,
    selectTrip,
    switchStation,
    showTimeSelect,
    confirmSearch,
  }
}
