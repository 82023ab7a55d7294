/*
 * Imitates a rail data service whose requests carry an HMAC signature, next to a page for
 * timetables and fares. Each data route is built by signed(), which checks the signature before it
 * lets the answer run, and the trains and fares themselves come from railway.ts. An action flips a
 * flag kept for the world, after which even correctly signed requests are refused, so the app's
 * handling of a revoked key can be tried.
 */
import { createHmac } from 'node:crypto'
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Fields, type Request, type Route } from '../../endpoint.ts'
import { site } from '../../site.ts'
import { findPerson } from '../../world/world.ts'
import { fares, liveBoard, railStations, timetable } from './railway.ts'

/**
 * Kept by world and read on each signed request, so the toggle below takes effect at the next
 * call.
 */
const settings = defineData(() => ({ isKeyRevoked: false }))

/**
 * Rebuilds the whole authorization header from the configured id and key and compares it as one
 * string, so a change in spacing, in the order of the parts or in letter case is refused too.
 */
function checkSignature({ world, keys, header }: Request) {
  const { transportId = '', transportKey = '' } = keys
  const date = header('x-date')
  const signature = createHmac('sha1', transportKey).update(`x-date: ${date}`).digest('base64')
  const expected = `hmac username="${transportId}", algorithm="hmac-sha1", headers="x-date", signature="${signature}"`
  // The date has to survive a round trip through toUTCString(), which admits "Wed, 01 Jan 2025
  // 00:00:00 GMT" but not "2025-01-01".
  const isSigned = new Date(date).toUTCString() === date && header('authorization') === expected
  if (!isSigned || settings(world).isKeyRevoked) throw new Refusal(403000, 'HMAC signature does not match')
}

const signed = (path: string, query: Fields, answer: (text: Request['text']) => unknown): Route => ({
  method: 'GET',
  path: `/v2/Rail/TRA/${path}`,
  scheme: 'hmac',
  query,
  bare: true,
  // A failed check throws, so the wrapped answer never runs for it. The answer gets only the
  // reader of text parameters, not the whole request.
  answer(request) {
    checkSignature(request)
    return answer(request.text)
  },
})

const route = (DepartureStation: string, ArrivalStation: string) => ({ DepartureStation, ArrivalStation })

export default {
  title: '生活工具：火車時刻',
  hosts: {
    transport: {
      base: '/MOTC',
      versionless: true,
      // Errors of this host carry the message alone, without the numeric code given to Refusal.
      refusal: ({ message }) => ({ message }),
      routes: [
        signed('Station', { $orderby: 'text' }, () => railStations),
        signed('DailyTimetable/OD/{origin}/to/{destination}/{date}', { $orderby: 'text' }, (text) => {
          // Checks the shape only: 2025-3-1 is refused, while the value that passes is copied
          // unchanged into each train's TrainDate.
          if (!/^\d{4}-\d\d-\d\d$/.test(text('date'))) throw new Refusal(400000, 'The date is not yyyy-MM-dd')
          return timetable(text('origin'), text('destination'), text('date'))
        }),
        signed('ODFare/{origin}/to/{destination}', {}, (text) => fares(text('origin'), text('destination'))),
        signed('LiveBoard/Station/{station}', {}, () => liveBoard),
      ],
    },
    railway: site(`${import.meta.dirname}/railway-site.html`, '列車時刻與票價'),
  },
  // One saved route in each direction from 1020 at kilometre 36: 7190 lies at -71, so that trip is
  // 107 km north, and 4220 at 353, so that one is 317 km south.
  seed(world) {
    const yijun = findPerson(world, 'yijun')
    if (yijun) yijun.account.frequentlyUsed.Zoduzavo_TrainTime = [route('1020', '7190'), route('1020', '4220')]
  },
  // The first station is the one for which timetable() returns an empty list, the second the one
  // for which fares() does.
  codes: () => [
    { code: '南投縣 集集', about: '火車時刻：查無班次' },
    { code: '新北市 八斗子', about: '火車時刻：查不到票價' },
  ],
  actions: {
    toggleTransportKey: {
      title: '停用或恢復運輸資料的金鑰',
      run({ world }) {
        // The assignment yields the new value, so the message describes the state after the
        // switch.
        const isRevoked = (settings(world).isKeyRevoked = !settings(world).isKeyRevoked)
        return isRevoked ? '運輸資料服務不再接受 App 的簽章。' : '金鑰恢復了。'
      },
    },
  },
  samples: [
    { title: '火車時刻', address: '/zoduzavo/trainTime', as: 'yijun' },
    { title: '火車時刻：訪客', address: '/zoduzavo/trainTime', as: 'visitor' },
    { title: '車輛班次', address: '/zoduzavo/trainTimeResult', as: 'yijun', prepare: 'findTrainsToTaichung' },
    { title: '車輛班次：沒有查詢就開啟', address: '/zoduzavo/trainTimeResult', as: 'yijun', leavesPage: true },
  ],
} satisfies Area
