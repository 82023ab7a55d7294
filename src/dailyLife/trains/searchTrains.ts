import { recordsOf } from '@/base/data'
import { railDailyTimetableOD, railLiveBoardStation, railODFare } from '@/backend/endpoints/railway'
import type { ApiResponse } from '@/backend/http'
import { addRecord } from './searchRecords'
import { t } from './texts'
import { dayOf, matchingTrains, withFaresAndDelay, type FoundTrain, type Selection } from './timetable'

/** The service's list; empty if the request fails. */
const listOrEmpty = <T extends object>(request: Promise<ApiResponse<T[]>>) =>
  request.then(
    ({ Data }) => recordsOf(Data),
    () => [],
  )

/** The live board lists the trains of today. */
export const hasDelays = ({ time }: Selection, now: Date) => dayOf(time) === dayOf(now)

/** Resolves to the trains, or to the message that says why there are none. Rejects if the timetable request fails. */
export async function searchTrains(selection: Selection, now: Date): Promise<FoundTrain[] | string> {
  const { departure, arrival, time } = selection
  const body = (await railDailyTimetableOD(departure, arrival, dayOf(time))).Data
  if (!body) return t('TrainTime.ComfirmSearchAlertError')
  const timetable = recordsOf(body)
  if (!timetable.length) return t('TrainTime.ComfirmSearchAlertNoTrain')
  const trains = matchingTrains(timetable, selection)
  if (!trains.length) return t('TrainTime.ComfirmSearchAlertNoValidTrain')
  addRecord(selection)

  const [fares] = await listOrEmpty(railODFare(departure, arrival))
  if (!fares) return t('TrainTime.ComfirmSearchAlertPriceError')
  const board = hasDelays(selection, now) ? await listOrEmpty(railLiveBoardStation(departure)) : []
  return trains.map((train) => withFaresAndDelay(train, fares, board))
}

export interface SearchResult {
  validResultList: FoundTrain[]
  selectedData: Selection
  /** The names of the two stations. */
  title: string
}

let handedOver: SearchResult | undefined

export const handOverResult = (result: SearchResult) => void (handedOver = result)

/** A result is shown once, so that a link to the results page never shows old delays. */
export function takeResult() {
  const result = handedOver
  handedOver = undefined
  return result
}
