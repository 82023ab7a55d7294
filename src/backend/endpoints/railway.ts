import { transportRequest } from '../hosts'
import { url } from '../http'
import { signTransportRequest } from '../services/transportSignature'

export interface RailStation {
  StationID: string
  StationName: { Zh_tw?: string | null } | null
  /** Starts with the three-digit postal code. */
  StationAddress?: string
  /** A whole number; 0 and 1 are main stations. */
  StationClass: string
}

export interface RailTrain {
  TrainDate: string
  /** `TripLine`: 0 neither line, 1 mountain line, 2 coast line */
  DailyTrainInfo: { TrainNo: string; TrainTypeCode: string; TripLine: number }
  /** Both times are written "HH:mm". */
  OriginStopTime: { DepartureTime: string }
  DestinationStopTime: { ArrivalTime: string }
}

export interface RailFare {
  Fares: { TicketType: string; Price: number }[]
}

export interface RailLiveEntry {
  TrainNo: string
  /** In minutes. */
  DelayTime?: number
}

const get = <T>(path: string, query?: object) =>
  transportRequest.open.get<T[]>(`v2/Rail/TRA/${path}`, query, { bare: true, headers: signTransportRequest() })

/** From north to south. */
export const getStation = () =>
  get<RailStation>('Station', { $orderby: 'StationPosition/PositionLat desc,StationPosition/PositionLon asc' })

/** `date` is written "YYYY-MM-DD". */
export const railDailyTimetableOD = (origin: string, destination: string, date: string) =>
  get<RailTrain>(url`DailyTimetable/OD/${origin}/to/${destination}/${date}?$orderby=OriginStopTime/DepartureTime`)

export const railODFare = (origin: string, destination: string) =>
  get<RailFare>(url`ODFare/${origin}/to/${destination}`)

export const railLiveBoardStation = (station: string) => get<RailLiveEntry>(url`LiveBoard/Station/${station}`)
