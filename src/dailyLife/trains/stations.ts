/*
 * Sorts railway stations into counties by the postal code that starts their address. Each county's
 * code ranges are tested against the code of each usable station, and counties left empty are
 * dropped. Names are then looked up in the grouped result, so a station that fell out of the
 * grouping has no name there.
 */
import type { RailStation } from '@/backend/endpoints/railway'

/** The counties in the order in which they are listed, with their three-digit postal codes. */
const districtZipcode = {
  基隆市: '200-206',
  新北市: '207 208 220-224 226-228 231-239 241-244 247-249 251-253',
  臺北市: '100 103-106 108 110-112 114-116',
  桃園市: '320 324-328 330 333-338',
  新竹縣: '302-308 310-315',
  新竹市: '300',
  苗栗縣: '350-354 356-358 360-369',
  臺中市: '400-404 406-408 411-414 420-424 426-429 432-439',
  彰化縣: '500 502-516 520-528 530',
  南投縣: '540-542 544-546 551-553 555-558',
  雲林縣: '630-638 640 643 646-649 651-655',
  嘉義縣: '602-608 611-616 621-625',
  嘉義市: '600',
  臺南市: '700-702 704 708-727 730-737 741-745',
  高雄市: '800-807 811-815 817 819-833 840 842-849 851 852',
  屏東縣: '900-909 911-913 920-929 931 932 940-947',
  臺東縣: '950-959 961-966',
  花蓮縣: '970-979 981-983',
  宜蘭縣: '260-270 272 290',
  澎湖縣: '880-885',
  金門縣: '890-894 896',
  連江縣: '209-212',
  釣魚臺: '290',
  南海島: '817 819',
}

/**
 * The first and last three characters bound a range: 207 to 207 for "207", 220 to 224 for
 * "220-224". NaN fails both comparisons, so an address without a leading code matches no county.
 */
const holds = (ranges: string, code: number) =>
  ranges.split(' ').some((range) => code >= Number(range.slice(0, 3)) && code <= Number(range.slice(-3)))

/** For stations whose address has no usable postal code. */
const correctedCodes: Partial<Record<string, string>> = { '1001': '100', '0900': '200', '7362': '207' }
const unlistedStation = '5999'

const postalCodeOf = ({ StationID, StationAddress = '' }: RailStation) =>
  Number(correctedCodes[StationID] ?? StationAddress.slice(0, 3))

/**
 * Classes 0 and 1 are main stations; parseInt turns the class text into a number.
 */
export const isMainStation = ({ StationClass }: RailStation) => [0, 1].includes(parseInt(StationClass))

type NamedStation = RailStation & { StationName: { Zh_tw: string } }

const hasName = (station: RailStation): station is NamedStation => !!station.StationName?.Zh_tw

export interface County {
  name: string
  /** Main stations first. */
  stations: NamedStation[]
}

/** The counties that have a station. */
export function groupByCounty(all: RailStation[]): County[] {
  // An address is required even for stations with a corrected code.
  const listed = all
    .filter(hasName)
    .filter(({ StationID, StationAddress }) => StationAddress && StationID !== unlistedStation)
  const mainFirst = [...listed.filter(isMainStation), ...listed.filter((station) => !isMainStation(station))]
  // Ranges can overlap, so a station may be listed twice: 817 belongs to both 高雄市 and 南海島.
  return Object.entries(districtZipcode)
    .map(([name, ranges]) => ({ name, stations: mainFirst.filter((station) => holds(ranges, postalCodeOf(station))) }))
    .filter(({ stations }) => stations.length)
}

/** An unknown station shows its id. */
export const getStationName = (counties: County[], id: string) =>
  counties.flatMap(({ stations }) => stations).find(({ StationID }) => StationID === id)?.StationName.Zh_tw ?? id
