import { recordsOf } from '@/base/data'
import { formatDate, startOfDay, timeOf } from '@/base/dates'
import type { RailFare, RailLiveEntry, RailTrain } from '@/backend/endpoints/railway'
import { t } from './texts'

/** Two station ids; empty while none is chosen. */
export interface Trip {
  departure: string
  arrival: string
}

export const isSameTrip = (a: Trip, b: Trip) => a.departure === b.departure && a.arrival === b.arrival

export interface Selection extends Trip {
  time: Date
  /** "number": trains with reserved seats. */
  type: 'all' | 'number' | 'nonumber'
}

/** By `TrainTypeCode`. The service labels a type's fares "成" (adult) or "孩" (child) followed by `fare`. */
const trainTypeInfo = new Map(
  Object.entries({
    1: { name: 'Taroko', color: 'saddlebrown', fare: '自', category: 'number' },
    2: { name: 'Puyuma', color: 'firebrick', fare: '自', category: 'number' },
    3: { name: 'TzeChiang', color: 'darkorange', fare: '自', category: 'number' },
    4: { name: 'ChuKuang', color: 'goldenrod', fare: '莒', category: 'number' },
    5: { name: 'FuHsing', color: 'black', fare: '復', category: 'number' },
    6: { name: 'Local', color: 'black', fare: '復', category: 'nonumber' },
    7: { name: 'Ordinary', color: 'black', fare: '普', category: 'nonumber' },
    10: { name: 'FastLocal', color: 'black', fare: '復', category: 'nonumber' },
    11: { name: 'TzeChiang', color: 'rebeccapurple', fare: '自', category: 'number' },
  } as const),
)

export const typeOf = ({ DailyTrainInfo }: RailTrain) => trainTypeInfo.get(DailyTrainInfo.TrainTypeCode)

export const isTrain3000 = ({ DailyTrainInfo }: RailTrain) => DailyTrainInfo.TrainTypeCode === '11'

export const dayOf = (time: Date) => formatDate(time, 'YYYY-MM-DD')

/** Why a search can't start; undefined if it can. */
export function selectionError({ departure, arrival, time }: Selection, now: Date) {
  if (!departure) return t('TrainTime.ComfirmSearcAlerthNoDeparture')
  if (!arrival) return t('TrainTime.ComfirmSearchAlertNoArrival')
  if (departure === arrival) return t('TrainTime.ComfirmSearchAlertSameDestination')
  const isBeforeYesterday = startOfDay(time) < startOfDay(now, -1)
  return isBeforeYesterday ? t('TrainTime.ComfirmSearchAlertNoTrain') : undefined
}

/** One train without its times must not hide the others. */
const isComplete = (train: { [Field in keyof RailTrain]?: RailTrain[Field] | null }) =>
  !!(
    train.TrainDate &&
    train.DailyTrainInfo &&
    train.OriginStopTime?.DepartureTime &&
    train.DestinationStopTime?.ArrivalTime
  )

/** The trains of the chosen category that leave after the chosen time. */
export const matchingTrains = (trains: RailTrain[], { time, type }: Selection) =>
  trains.filter(
    (train) =>
      isComplete(train) &&
      timeOf(`${train.TrainDate.slice(0, 10)} ${train.OriginStopTime.DepartureTime}`) > time.getTime() &&
      (type === 'all' || typeOf(train)?.category === type),
  )

export interface FoundTrain extends RailTrain {
  AdultPrice?: number
  ChildPrice?: number
  /** Minutes late; missing unless the live board lists the train. */
  DelayTime?: number
}

export function withFaresAndDelay(train: RailTrain, { Fares }: RailFare, board: RailLiveEntry[]): FoundTrain {
  const fare = typeOf(train)?.fare
  const priceFor = (passenger: string) =>
    fare &&
    recordsOf(Fares)
      .filter(({ TicketType }) => TicketType === passenger + fare)
      .at(-1)?.Price
  const live = board.filter(({ TrainNo }) => TrainNo === train.DailyTrainInfo.TrainNo).at(-1)
  return { ...train, AdultPrice: priceFor('成'), ChildPrice: priceFor('孩'), DelayTime: live?.DelayTime ?? undefined }
}

const minutesOf = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5))

/** An arrival that isn't later in the day is on the next day. */
export function calcRuntime(departure: string, arrival: string) {
  const difference = minutesOf(arrival) - minutesOf(departure)
  const total = difference > 0 ? difference : difference + 24 * 60
  const hours = total >= 60 ? t('TrainTimeResult.RunTimeHour', { hours: Math.floor(total / 60) }) : ''
  return hours + t('TrainTimeResult.RunTimeMinute', { minutes: total % 60 })
}

const tripLines = ['NoMountainAndSeaLine', 'MountainLine', 'SeaLine'] as const

export function tripLineNote(train: RailTrain) {
  if (isTrain3000(train)) return '(3000)'
  const line = tripLines[train.DailyTrainInfo.TripLine]
  return line ? `(${t(`TrainTimeResult.${line}`)})` : ''
}
