import type { RailFare, RailLiveEntry, RailStation, RailTrain } from '../../../src/backend/endpoints/railway.ts'

/** Id, name, the start of the address, class, and kilometres along a line around the island. North to south. */
// prettier-ignore
const stations: [string, string, string, number, number][] = [
  ['0900', '基隆', '基隆市仁愛區', 1, 0], ['7362', '八斗子', '202基隆市中正區', 5, -12], ['7360', '瑞芳', '224新北市瑞芳區', 1, -8],
  ['0930', '七堵', '206基隆市七堵區', 1, 6], ['0960', '汐止', '221新北市汐止區', 2, 13], ['0980', '南港', '115臺北市南港區', 1, 19],
  ['0990', '松山', '110臺北市信義區', 1, 22], ['1000', '臺北', '100臺北市中正區', 0, 28], ['1001', '臺北-環島', '臺北市中正區', 4, 29],
  ['1010', '萬華', '108臺北市萬華區', 1, 31], ['1020', '板橋', '220新北市板橋區', 1, 36], ['1030', '浮洲', '220新北市板橋區', 4, 38],
  ['1040', '樹林', '238新北市樹林區', 1, 41], ['1045', '樹林調車場', '', 5, 43], ['1080', '桃園', '330桃園市桃園區', 1, 57],
  ['1070', '鶯歌', '239新北市鶯歌區', 2, 49], ['1090', '內壢', '320桃園市中壢區', 3, 63], ['1100', '中壢', '320桃園市中壢區', 1, 67],
  ['1180', '竹北', '302新竹縣竹北市', 3, 101], ['7210', '礁溪', '262宜蘭縣礁溪鄉', 3, -62], ['1210', '新竹', '300新竹市東區', 1, 106],
  ['7190', '宜蘭', '260宜蘭縣宜蘭市', 1, -71], ['1250', '竹南', '350苗栗縣竹南鎮', 1, 125], ['7160', '羅東', '265宜蘭縣羅東鎮', 2, -80],
  ['3160', '苗栗', '360苗栗縣苗栗市', 1, 141], ['3230', '豐原', '420臺中市豐原區', 1, 179], ['3300', '臺中', '400臺中市中區', 0, 193],
  ['3340', '新烏日', '414臺中市烏日區', 2, 201], ['3360', '彰化', '500彰化縣彰化市', 1, 211], ['7000', '花蓮', '970花蓮縣花蓮市', 0, -166],
  ['3434', '集集', '552南投縣集集鎮', 4, 250], ['3470', '斗六', '640雲林縣斗六市', 1, 258], ['4080', '嘉義', '600嘉義市西區', 1, 292],
  ['4220', '臺南', '701臺南市東區', 1, 353], ['6000', '臺東', '950臺東縣臺東市', 1, -317], ['4340', '新左營', '813高雄市左營區', 1, 391],
  ['5000', '屏東', '900屏東縣屏東市', 1, 421], ['4400', '高雄', '807高雄市三民區', 0, 400], ['5999', '潮州基地', '920屏東縣潮州鎮', 5, 439],
]

export const railStations = stations.map(([StationID, Zh_tw, address, stationClass]): RailStation => ({
  StationID,
  StationName: { Zh_tw },
  StationAddress: address ? `${address}站前路 1 號` : undefined,
  StationClass: String(stationClass),
}))

/** No direct train runs to or from the first; the service knows no fares for the second. */
const [branchLineStation, stationWithoutFares] = ['3434', '7362']

/** In kilometres, negative when heading north; undefined for an unknown station. */
function distance(origin: string, destination: string) {
  const [from, to] = [origin, destination].map((id) => stations.find(([each]) => each === id)?.[4])
  return from === undefined || to === undefined ? undefined : to - from
}

/** The type codes in the order in which they run, each with its km/h. The app doesn't know 12. */
// prettier-ignore
const rota = [[6, 52], [3, 84], [11, 96], [10, 64], [4, 68], [2, 98], [6, 52], [1, 96], [5, 62], [12, 58], [7, 45]] as const

const twoDigits = (value: number) => String(value).padStart(2, '0')
const clock = (minutes: number) => `${twoDigits(Math.floor(minutes / 60) % 24)}:${twoDigits(minutes % 60)}`

const trainsADay = 34
const trainNo = (index: number, isSouthbound: boolean) => String(102 + index * 14 + Number(isSouthbound))

/** A train every 33 minutes from 05:50; the last leaves at 23:59 and arrives on the next day. */
export function timetable(origin: string, destination: string, TrainDate: string): RailTrain[] {
  const kilometres = distance(origin, destination)
  if (!kilometres || [origin, destination].includes(branchLineStation)) return []
  return Array.from({ length: trainsADay }, (_, index) => {
    const [type, speed] = rota[index % rota.length] ?? rota[0]
    const departure = 350 + index * 33
    const minutes = 3 + Math.round((Math.abs(kilometres) / speed) * 60)
    const TripLine = Math.abs(kilometres) < 100 ? 0 : 1 + (index % 3)
    return {
      TrainDate,
      DailyTrainInfo: { TrainNo: trainNo(index, kilometres > 0), TrainTypeCode: String(type), TripLine },
      OriginStopTime: { DepartureTime: clock(departure) },
      DestinationStopTime: { ArrivalTime: clock(departure + minutes) },
    }
  })
}

const ratesPerKilometre = { 自: 2.27, 莒: 1.75, 復: 1.46, 普: 1.06 }

export function fares(origin: string, destination: string): RailFare[] {
  const kilometres = distance(origin, destination)
  if (!kilometres || [origin, destination].includes(stationWithoutFares)) return []
  const Fares = Object.entries(ratesPerKilometre).flatMap(([kind, rate]) => {
    const Price = Math.round(Math.max(10, Math.abs(kilometres)) * rate)
    return [
      { TicketType: `成${kind}`, Price },
      { TicketType: `孩${kind}`, Price: Math.round(Price / 2) },
    ]
  })
  return [{ Fares }]
}

/** Two of every three trains are listed, one of them late. */
export const liveBoard: RailLiveEntry[] = Array.from({ length: trainsADay }, (_, index) => index)
  .filter((index) => index % 3 !== 2)
  .flatMap((index) =>
    [true, false].map((isSouthbound) => ({
      TrainNo: trainNo(index, isSouthbound),
      DelayTime: index % 3 ? 0 : 2 + (index % 11),
    })),
  )
