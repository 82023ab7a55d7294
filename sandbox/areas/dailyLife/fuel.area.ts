/*
 * Answers the app's questions about fuel prices and nearby stations. Prices and stations are
 * fixed, while the forecast and the place of the stations live in `fuelIn`, where two actions
 * change them for later requests. Stations are stored as offsets from a centre, so the whole set
 * can move to wherever the phone is.
 */
import { defineData, type Area } from '../../area.ts'
import type { Request } from '../../endpoint.ts'
import { inDays } from '../../world/time.ts'
import { dateText } from '../../world/world.ts'
import { lineIcon } from '../community/lineIcons.ts'

/**
 * `Oil` and `Diesel` are next week's change in price, negative for a drop.
 */
const fuelIn = defineData(() => ({ Oil: 0.3, Diesel: -0.2, stationsFollowPhone: false }))

/**
 * Sunday counts as 7 instead of 0, so the result is one to seven days ahead: 1 from a Sunday, 5
 * from a Wednesday and 7 from a Monday, never the same day.
 */
const nextMonday = () => inDays(8 - (new Date().getDay() || 7))

const oilPrices = ({ world }: Request) => ({
  CompanyOils: [
    { Company: '中油', Price92: 28.5, Price95: 30, Price98: 32, PriceDiesel: 27.1 },
    { Company: '台塑', Price92: 28.5, Price95: 29.95, Price98: 32, PriceDiesel: 26.9 },
  ],
  CreateDate: dateText(inDays(-0.1)),
  OilPrediction: { Oil: fuelIn(world).Oil, Diesel: fuelIn(world).Diesel, PredictionDate: dateText(nextMonday()) },
})

const qingchuanPosition = { lat: 25.0238, lon: 121.4683 }
const allFuels = 'Diesel Oil92 Oil95 Oil98'
/**
 * Each becomes a boolean in the answer, true if the station's last column mentions it. That is a
 * plain text search, so no flag may be part of another's name.
 */
const flags = ['Diesel', 'Oil92', 'Oil95', 'Oil98', 'CreditDiy', 'WashCar', 'Etag']

/** The offset is in degrees north and east of 晴川苑. */
const stations = [
  [
    '中油',
    '文化路站',
    '直營',
    '板橋區',
    '文化路二段 310 號',
    [0.004, 0.003],
    '00:00-24:00',
    `${allFuels} CreditDiy WashCar Etag`,
  ],
  ['台塑', '民生站', '加盟', '板橋區', '民生路二段 152 號', [-0.007, 0.008], '06:00-23:00', `${allFuels} WashCar`],
  [
    '中油',
    '新莊思源站',
    '加盟',
    '新莊區',
    '思源路 96 號',
    [0.02, -0.008],
    '07:00-22:00',
    'Oil92 Oil95 Oil98 CreditDiy',
  ],
  ['台塑', '中和連城站', '', '中和區', '連城路 268 號', [-0.027, 0.016], '07:00-21:00', 'Diesel Oil95'],
  ['中油', '土城金城站', '直營', '土城區', '金城路三段 45 號', [-0.042, -0.01], '00:00-24:00', `${allFuels} Etag`],
  ['中油', '淡水中正站', '直營', '淡水區', '中正東路二段 18 號', [0.125, -0.01], '06:00-22:00', allFuels],
] as const

const kmPerDegree = 111.2

function nearbyStations({ world, number, fileUrl }: Request) {
  const phone = { lat: number('Lat'), lon: number('Lon') }
  // Moves the stations only. Distances are measured from the phone in both cases.
  const centre = fuelIn(world).stationsFollowPhone ? phone : qingchuanPosition
  return stations
    .map(([CompanyName, StationName, Type, Area, Address, [north, east], hours, offers]) => {
      const [Latitude, Longitude] = [Number((centre.lat + north).toFixed(5)), Number((centre.lon + east).toFixed(5))]
      const [OpenStart, OpenDue] = hours.split('-')
      // A degree of longitude is shorter than one of latitude away from the equator, by about
      // 0.906 here. With the phone at the centre, the first station's 0.004 north and 0.003 east
      // come to about 0.54 km. The flat-map formula is close enough over such distances, and the
      // farthest station, about 14 km away, drops out of a 10 km search.
      const eastward = (Longitude - phone.lon) * Math.cos((phone.lat * Math.PI) / 180)
      return {
        ...{ CompanyName, StationName, Type, City: '新北市', Area, Address, OpenStart, OpenDue, Latitude, Longitude },
        ...Object.fromEntries(flags.map((flag) => [flag, offers.includes(flag)])),
        Image: fileUrl(`/QNP/oil/${CompanyName === '中油' ? 'blue' : 'amber'}.png`),
        Km: Math.hypot(Latitude - phone.lat, eastward) * kmPerDegree,
      }
    })
    .filter(({ Km }) => Km <= number('Km'))
    .sort((a, b) => a.Km - b.Km)
}

const pump = 'M4 20V6a2 2 0 0 1 2-2h6a2 2 0 0 1 2 2v14M3 20h12M4 11h11a2 2 0 0 1 2 2v3a1.5 1.5 0 0 0 3 0V9l-3-3'

export default {
  title: '油價與加油站',
  routes: {
    core: [
      { method: 'GET', path: '/Oil/GetOilPrice', answer: oilPrices },
      {
        method: 'POST',
        path: '/App/GetOilStation',
        body: { City: 'text?', Area: 'text?', Lon: 'number', Lat: 'number', Km: 'number' },
        answer: nearbyStations,
      },
    ],
  },
  files: {
    '/QNP/oil/blue.png': lineIcon(pump, '#2f68ad', '#e9f1fa'),
    '/QNP/oil/amber.png': lineIcon(pump, '#7a4f00', '#fff1d6'),
  },
  actions: {
    setFuelForecast: {
      title: '設定下週的油價預測（0 是不調漲）',
      inputs: { oil: { label: '汽油', initial: '0' }, diesel: { label: '柴油', initial: '0' } },
      run({ world, text }) {
        // Text that isn't a number becomes 0 instead of putting NaN into the forecast.
        const forecast = { Oil: Number(text('oil')) || 0, Diesel: Number(text('diesel')) || 0 }
        Object.assign(fuelIn(world), forecast)
        return `下週汽油 ${forecast.Oil} 元，柴油 ${forecast.Diesel} 元。`
      },
    },
    moveGasStations: {
      title: '把加油站搬到手機附近，或搬回晴川苑附近',
      run({ world }) {
        const fuel = fuelIn(world)
        fuel.stationsFollowPhone = !fuel.stationsFollowPhone
        // Read after the switch, so the message describes the new state.
        return fuel.stationsFollowPhone ? '不論手機在哪裡，附近都有加油站。' : '加油站都在晴川苑附近。'
      },
    },
  },
  samples: [
    { title: '即時油價查詢', address: '/zoduzavo/gasStationPrice', as: 'visitor' },
    { title: '附近加油站', address: '/zoduzavo/gasStationList', as: 'yijun' },
  ],
} satisfies Area
