/** A community as every feature sees it. */
export interface Community {
  id: string
  name: string
  city: string
  area: string
  road: string
  /** Set for a community with entrances on several streets. */
  entrances?: string[]
  postalCode: string
  /** Service regions of the marketplace. */
  cityRegionId: number
  areaRegionId: number
  tel: string
  latitude: number
  longitude: number
  /** Path of its picture on the file host. */
  picture?: string
  /** The construction firm that lends its theme; none for most. */
  builder?: { id: number; name: string; themeVersion: string }
  /** What it has of the tools, by their ids, each with its number of unread items. */
  tools: Record<number, number>
  /** Who wishes for a tool that it doesn't have. */
  wishes: Record<number, string[]>
}

/** The sample builder's own id, and those for which the app varies the builder's look. */
export const builderIds = [12, 7, 139, 901]

/** Opens a household on one phone. */
export interface Serial {
  text: string
  household: number
  expires: number
  /** A demo serial, which works on any number of phones. */
  isReusable?: boolean
  /** A serial of the senior club that the front desk hasn't enabled. */
  lacksMemberRights?: boolean
}

/** A dwelling unit. The hosts call it a tablet. */
export interface Household {
  id: number
  community: string
  note: string
  /** Ids of the people who live here. */
  residents: string[]
  /** No front desk holds its parcels, so couriers must meet the resident. */
  mustMeetCourier?: boolean
  /** The parcel carrier charges for meeting the resident here. */
  hasContactFee?: boolean
  /** Access cards and key fobs. */
  carriers?: number
  /** Phones of the family that don't run against this sandbox. */
  otherPhones?: { model: string; name: string; registeredAt: number }[]
}

const qingchuan = '18030501'
const qinghe = '21090302'
/** One of the trial communities that clients know by their ids. */
const trial = '21021003'

/** For trying the activation of a household. */
export const createSerials = (): Serial[] => [{ text: 'DOVRIN88', household: 1204, expires: Infinity }]

export const createCommunities = (): Community[] => [
  {
    id: qingchuan,
    name: '晴川苑',
    city: '新北市',
    area: '板橋區',
    road: '文化路二段 88 號',
    entrances: ['文化路二段 88 號', '雙十路二段 15 號'],
    postalCode: '220',
    cityRegionId: 2,
    areaRegionId: 37,
    tel: '02-22550088',
    latitude: 25.0238,
    longitude: 121.4683,
    tools: {
      46: 2,
      49: 1,
      2: 0,
      51: 0,
      38: 0,
      10: 1,
      33: 0,
      47: 0,
      48: 0,
      53: 0,
      52: 0,
      54: 0,
      57: 0,
      43: 0,
      30: 0,
      42: 0,
    },
    wishes: {},
  },
  {
    id: qinghe,
    name: '青禾居',
    city: '桃園市',
    area: '中壢區',
    road: '領航北路一段 36 號',
    postalCode: '320',
    cityRegionId: 3,
    areaRegionId: 64,
    tel: '03-2870036',
    latitude: 25.0131,
    longitude: 121.2146,
    builder: { id: 12, name: '禾森建設', themeVersion: '1' },
    tools: { 46: 1, 49: 0, 2: 0, 51: 0, 10: 0, 33: 0, 47: 0, 48: 0, 53: 0, 54: 0, 64: 0, 42: 0 },
    wishes: { 52: ['yating'] },
  },
  {
    id: trial,
    name: '微光示範社區',
    city: '臺北市',
    area: '內湖區',
    road: '瑞光路 188 號',
    postalCode: '114',
    cityRegionId: 1,
    areaRegionId: 32,
    tel: '02-26570188',
    latitude: 25.0796,
    longitude: 121.5752,
    tools: { 46: 0, 49: 0, 33: 0, 42: 0 },
    wishes: {},
  },
]

export const createHouseholds = (): Household[] => [
  { id: 1203, community: qingchuan, note: 'B 棟 12 樓之 3', residents: ['yijun', 'zhihao'], hasContactFee: true },
  {
    id: 801,
    community: qingchuan,
    note: 'A 棟 8 樓之 1',
    residents: ['yijun', 'meiling'],
    mustMeetCourier: true,
    hasContactFee: true,
  },
  { id: 1204, community: qingchuan, note: 'B 棟 12 樓之 4', residents: ['jiahao'] },
  { id: 502, community: qingchuan, note: 'A 棟 5 樓之 2', residents: ['shufen'] },
  { id: 307, community: qinghe, note: 'C 棟 3 樓之 7', residents: ['yijun'], mustMeetCourier: true },
  { id: 901, community: qinghe, note: 'A 棟 9 樓之 1', residents: ['yating'] },
  { id: 601, community: trial, note: '6 樓之 1', residents: ['zhiming'] },
]
