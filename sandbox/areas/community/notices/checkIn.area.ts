/*
 * Sets up a reception centre with two waiting members and lets a phone from its lobby check in to
 * a household with a member number. The seed adds the community, the lobby household and its
 * residents to the world. A check-in passes a fixed row of refusals and then adds the room to the
 * device, which is also what makes a second attempt fail. Another route answers with the link to
 * the member page, and the codes tell a tester which numbers to type.
 */
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { addHouseholds } from '../../../world/devices.ts'
import { createPerson, loginTypes } from '../../../world/people.ts'
import type { World } from '../../../world/world.ts'
import welcome from '../../../welcome.json' with { type: 'json' }
import { findHousehold } from '../office.ts'
import { lobby, reception } from './builderAnnouncements.ts'

const room = 7301
const memberNumber = 'V0301'

/**
 * Typing one of these numbers brings up its refusal whatever the state of the device, so each
 * error can be shown on demand.
 */
const refusedNumbers: Record<string, [code: number, reason: string]> = {
  V0040: [400040, '會館系統連線失敗'],
  V0041: [400041, '查無住戶資料'],
  V0042: [400042, '尚未開通接待中心'],
  V0043: [400043, '已開通過會員權限'],
}

function seed(world: World) {
  world.communities.push({
    id: reception,
    name: 'Velmoor-接待中心',
    city: '新北市',
    area: '板橋區',
    road: '縣民大道三段 118 號',
    postalCode: '220',
    cityRegionId: 2,
    areaRegionId: 37,
    tel: '02-22560118',
    latitude: 25.018,
    longitude: 121.4727,
    builder: { id: 12, name: '禾森建設', themeVersion: '1' },
    tools: { 46: 0 },
    wishes: {},
  })
  // The residents are matched by id to the two people created below, so both places have to change
  // together.
  world.households.push({ id: lobby, community: reception, note: '接待大廳', residents: ['xiulan', 'desheng'] })
  const about = '會員，剛到 Velmoor 接待中心，還沒報到'
  world.people.push(
    createPerson({
      id: 'xiulan',
      name: '黃秀蘭',
      about,
      phone: '0918230601',
      password: welcome.password,
      referralCode: 'XL0301',
    }),
    createPerson({
      id: 'desheng',
      name: '蔡德生',
      about: '舊的 Google 會員，在 Velmoor 接待中心，沒有手機號碼',
      loginType: loginTypes.google,
      phone: '',
      password: '',
      transferEnded: null,
      referralCode: 'DS0302',
    }),
  )
}

function checkIn({ world, device, member, text }: Request) {
  const refusal = refusedNumbers[text('UID')]
  if (refusal) throw new Refusal(...refusal)
  // The order decides which error is seen: first the lobby, then number and phone, last the
  // repeated check-in. A wrong number and a wrong phone give the same answer.
  if (!device.households.includes(lobby)) throw new Refusal(400042, '尚未開通接待中心')
  if (text('UID') !== memberNumber || text('Phone') !== member.phone) throw new Refusal(400041, '查無住戶資料')
  if (device.households.includes(room)) throw new Refusal(400043, '已開通過會員權限')
  // ComId comes from the room's household, not from the reception centre.
  const { household, community } = findHousehold(world, room)
  addHouseholds(world, device, [room])
  return { Name: member.name, ComId: community.id, TabletId: room, TabletNote: household.note }
}

const scheme = 'CommunityUserToken'

export default {
  title: '會館報到',
  seed,
  routes: {
    core: [
      {
        method: 'POST',
        path: '/v4/Construction/{constructionId}/CheckIn',
        scheme,
        body: { Phone: 'text', UID: 'text' },
        answer: checkIn,
      },
      {
        method: 'GET',
        path: '/v4/Construction/{constructionId}/Authorization/Redirect',
        scheme,
        query: { UId: 'text' },
        // The link reuses the host the phone called. Encoding keeps characters such as & or # in
        // the UId from cutting the query short.
        answer: ({ header, text }) =>
          `http://${header('host')}/hosts/construction-web/member?UId=${encodeURIComponent(text('UId'))}`,
      },
    ],
  },
  // Built from the table of refusals, so a number added there is listed without further work.
  codes: () => [
    { code: memberNumber, about: '會館的會員編號（樂活館 301 房）' },
    ...Object.entries(refusedNumbers).map(([code, [, reason]]) => ({ code, about: `會館的會員編號（${reason}）` })),
  ],
  samples: [
    { title: '會館報到', address: '/constructionCheckIn', as: 'xiulan' },
    { title: '會館報到，會員沒有手機號碼', address: '/constructionCheckIn', as: 'desheng' },
    { title: '會館報到，社區沒有這項功能', address: '/constructionCheckIn', as: 'yijun' },
  ],
} satisfies Area
