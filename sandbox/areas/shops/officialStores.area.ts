/*
 * Answers the calls about official stores from a fixed list of samples: stores by distance or by
 * newness, one store's details, and the ratings that members give. Both lists turn stores into
 * rows with record and let page cut out the requested part. Ratings live in the world of the
 * request, so a score that rate stores counts in the next list or detail. A store's id comes from
 * its place in the list, so the order of that list matters.
 */
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { metresBetween, placeAt } from './distances.ts'
import { storePicture, type Goods } from './storePictures.ts'
import { storeSiteUrl } from './storeSite.ts'

const types = [
  { Id: 1, Name: '餐飲' },
  { Id: 2, Name: '生活' },
  { Id: 3, Name: '親子' },
  { Id: 4, Name: '寵物' },
]

interface Store {
  type: number
  name: string
  goods: Goods
  /**
   * Metres from the centre, negative for south and west.
   */
  offset: [north: number, east: number]
  /**
   * When left out, the lists have no Subtitle at all, while an empty text is passed on. The detail
   * answers an empty text in both cases.
   */
  subtitle?: string | null
  /**
   * Ratings that count besides those of the members here: [36, 4.6] weighs as 36 ratings with a
   * sum of 165.6.
   */
  earlier?: [count: number, average: number]
  /**
   * newStores compares it with Day, but record marks a store as new whenever it is set, however
   * high it is.
   */
  daysOld?: number
  /**
   * Brings the discount, the second image list and the note into the detail.
   */
  special?: boolean
}

// prettier-ignore
const stores: Store[] = [
  { type: 1, name: '晴日早午餐', goods: 'bread', offset: [150, 120], subtitle: '住戶憑 App 加點飲料半價', earlier: [36, 4.6], special: true },
  { type: 1, name: '河畔咖啡', goods: 'coffee', offset: [-420, 260], subtitle: '自備杯再折 10 元', earlier: [58, 4.8] },
  { type: 2, name: '白鷺洗衣', goods: 'laundry', offset: [380, -300], subtitle: '襯衫當日取件', earlier: [21, 4.1], special: true },
  { type: 1, name: '大碗公牛肉麵', goods: 'noodles', offset: [-700, -340], subtitle: '加麵不加價', earlier: [88, 4.4] },
  { type: 3, name: '小象繪本館', goods: 'books', offset: [820, 500], subtitle: '每週六下午說故事', earlier: [17, 4.9], daysOld: 3 },
  { type: 4, name: '汪喵診所', goods: 'pet', offset: [-960, 610], subtitle: '夜間急診', earlier: [44, 4.7] },
  { type: 2, name: '好鄰居藥局', goods: 'pharmacy', offset: [1100, -420], subtitle: '', earlier: [13, 4.5] },
  { type: 1, name: '三時茶飲', goods: 'tea', offset: [-1240, 200], earlier: [27, 3.8], daysOld: 9 },
  { type: 1, name: '蜜蜂甜點工作室', goods: 'cake', offset: [1350, 380], subtitle: '生日蛋糕三天前預訂', daysOld: 1 },
  { type: 2, name: '風城單車', goods: 'bicycle', offset: [-1500, -820], subtitle: '免費打氣與基本檢查', earlier: [19, 4.3] },
  { type: 2, name: '剪一剪家庭理髮', goods: 'salon', offset: [1700, 760], subtitle: '孩童剪髮送氣球', earlier: [32, 4.2] },
  { type: 2, name: '陽台植物園', goods: 'plant', offset: [-1850, 540], subtitle: '換盆服務到府', earlier: [11, 4.6] },
  { type: 1, name: '清晨果汁', goods: 'fruit', offset: [2050, -980], subtitle: '當季水果現打', earlier: [25, 4] },
  { type: 2, name: '暖被棉織', goods: 'towels', offset: [-2300, 1120], subtitle: '棉被回收翻新', earlier: [7, 4.4] },
  { type: 1, name: '老街豆漿', goods: 'bread', offset: [2600, 640], subtitle: '清晨五點開門', earlier: [64, 4.5] },
  { type: 3, name: '積木咖啡', goods: 'coffee', offset: [-2900, -720], subtitle: '遊戲區每小時消毒', earlier: [29, 4.3], daysOld: 12 },
  { type: 4, name: '尾巴美容', goods: 'pet', offset: [3300, 1240], subtitle: '大型犬也歡迎', earlier: [16, 4.6] },
  { type: 1, name: '福氣小吃', goods: 'noodles', offset: [-3700, 880], subtitle: '滷味拼盤住戶 9 折', earlier: [41, 4.1] },
  { type: 2, name: '轉轉自助洗衣', goods: 'laundry', offset: [4200, -1460], subtitle: '烘衣滿 30 分鐘送 10 分鐘', earlier: [9, 3.7] },
  { type: 1, name: '山丘茶行', goods: 'tea', offset: [-4800, 1330], subtitle: '高山茶試飲', earlier: [12, 4.8] },
  { type: 2, name: '巷口書局', goods: 'books', offset: [5600, 920], subtitle: '文具與影印', earlier: [22, 4] },
  { type: 1, name: '夜貓子蛋糕', goods: 'cake', offset: [-6700, -1900], subtitle: '開到凌晨一點', earlier: [37, 4.5] },
  { type: 2, name: '康健藥局', goods: 'pharmacy', offset: [7900, 1500], subtitle: '輔具租借', earlier: [14, 4.4] },
  { type: 1, name: '海口鮮果', goods: 'fruit', offset: [14_000, 6000], subtitle: '產地直送', earlier: [5, 4.2] },
]

const ratingsIn = defineData(() => new Map<string, number>())
const settings = defineData(() => ({ followsPhone: false }))

/**
 * The first store is 7001. indexOf compares by identity, so it needs the very object from stores:
 * a copy would give 7000. Inserting a store shifts all ids behind it, and the samples open 7001
 * and 7009.
 */
const idOf = (store: Store) => 7001 + stores.indexOf(store)
const ratingKey = (member: string, id: number) => `${member} ${id}`

/** Without any rating, the average is left out. */
function scoreOf({ world }: Request, store: Store) {
  // The id ends the key, and the space before it keeps 7001 from matching a longer number with the
  // same last digits.
  const own = [...ratingsIn(world)].filter(([key]) => key.endsWith(` ${idOf(store)}`)).map(([, score]) => score)
  const [count, average] = store.earlier ?? [0, 0]
  const ScoreCount = count + own.length
  // Starts from the sum of the earlier ratings: [5, 4.2] gives 21, and a new score of 1 makes 22
  // over 6 ratings, so 3.7 on average.
  const total = own.reduce((sum, score) => sum + score, count * average)
  return ScoreCount ? { ScoreCount, AverageScore: Number((total / ScoreCount).toFixed(1)) } : { ScoreCount }
}

/**
 * Takes the request and the phone's position first, and returns the function that map needs. With
 * followsPhone set, that position is ignored and the phone counts as standing in the centre: [150,
 * 120] is then about 192 metres away from anywhere.
 */
const record = (request: Request, latitude: number, longitude: number) => (store: Store) => ({
  StoreId: idOf(store),
  Name: store.name,
  IconImage: request.fileUrl(storePicture(store.goods)),
  ...scoreOf(request, store),
  ...(store.subtitle !== undefined && { Subtitle: store.subtitle }),
  Distance: settings(request.world).followsPhone
    ? Math.hypot(...store.offset)
    : metresBetween({ latitude, longitude }, placeAt(store.offset)),
  special: !!store.special,
  new: store.daysOld !== undefined,
})

type Row = ReturnType<ReturnType<typeof record>>

/**
 * Offset counts rows, not pages: Offset 10 with Range 10 gives the 11th to the 20th row. Past the
 * end, the list is empty.
 */
function page({ number }: Request, rows: Row[]) {
  const offset = number('Offset')
  return { StoreList: rows.slice(offset, offset + number('Range')) }
}

function storesAround(request: Request) {
  const { number, text, value } = request
  // One type or several become a flat list of numbers. No type gives an empty list, which lets
  // every store through.
  const wanted = [value('Type') ?? []].flat().map(Number)
  // The range can only be checked once record has worked out the distance. The sort works on a new
  // array, so stores keeps its order and the ids hold.
  const rows = stores
    .filter(({ type }) => !wanted.length || wanted.includes(type))
    .map(record(request, number('Latitude'), number('Longitude')))
    .filter(({ Distance }) => {
      // The limits are in kilometres, and a store exactly on a limit is included.
      const km = Distance / 1000
      return km >= number('SearchRangeLeftLimit') && km <= number('SearchRangeRightLimit')
    })
    .sort((a, b) => a.Distance - b.Distance)
  // The sort is stable, so equal scores stay nearest first. Stores without a rating count as 0 and
  // go last.
  if (text('OrderBy') === 'Score') rows.sort((a, b) => (b.AverageScore ?? 0) - (a.AverageScore ?? 0))
  return page(request, rows)
}

function newStores(request: Request) {
  // Day 7 gives 7009, one day old, and then 7005, three days old. The zeros in the sort only
  // satisfy the type checker, as stores without daysOld are gone by then.
  const latest = stores
    .filter(({ daysOld }) => daysOld !== undefined && daysOld <= request.number('Day'))
    .sort((a, b) => (a.daysOld ?? 0) - (b.daysOld ?? 0))
  return page(request, latest.map(record(request, request.number('lat'), request.number('lon'))))
}

/**
 * The field is a parameter because the detail calls it StoreId and the ratings StoresId.
 */
function findStore({ number }: Request, field: string) {
  const store = stores.find((entry) => idOf(entry) === number(field))
  if (!store) throw new Refusal(404001, '找不到這家店')
  return store
}

function storeDetail(request: Request) {
  const store = findStore(request, 'StoreId')
  const { name, goods, subtitle, special } = store
  const photo = (view: 1 | 2 | 3) => request.fileUrl(storePicture(goods, view))
  return {
    Name: name,
    AverageScore: scoreOf(request, store).AverageScore,
    BannerImage: photo(1),
    ContactWayList: [
      { TypeName: '市話', Content: `02-2960${idOf(store)}` },
      { TypeName: '手機', Content: `0912-34${idOf(store)}` },
      { TypeName: '連結', Content: storeSiteUrl(request) },
      { TypeName: '傳真', Content: '02-29600000' },
    ],
    Address: `新北市板橋區中山路一段 ${idOf(store) - 6900} 號`,
    StoreImageList: [{ Url: photo(2) }, { Url: photo(3) }, { Url: photo(1) }],
    StoreImageList2: special ? [{ uri: photo(3) }] : null,
    discount: special ? '住戶專屬：滿 300 元折 30 元\n每日限用一次' : '',
    Subtitle: subtitle ?? '',
    Content: `${name}是 Dovrin 推薦的官方店家。\n營業時間：每日 10:00 到 20:00。`,
    StoreSpecialList: special ? [{ note: '優惠不得與其他活動合併使用。' }] : [],
  }
}

/**
 * Goes with a device token. The ScoreRecord routes ask for a member token instead, as ratings are
 * kept by member id.
 */
const scheme = 'CommunityUser'
const rating = { StoresId: 'id', Score: 'number' } as const

/**
 * PUT passes true and can only add a rating; POST passes false and can only change one.
 */
function rate(request: Request, isNew: boolean) {
  const { world, member, number } = request
  const key = ratingKey(member.id, idOf(findStore(request, 'StoresId')))
  const score = number('Score')
  // The first test catches a second PUT as well as a POST without an earlier rating. These, and
  // scores below 1 or above 5, answer null and leave the map as it was.
  if (ratingsIn(world).has(key) === isNew || score < 1 || score > 5) return null
  ratingsIn(world).set(key, score)
  return { StoresId: number('StoresId'), Score: score }
}

export default {
  title: '官方店家',
  routes: {
    core: [
      { method: 'GET', path: '/v3.1/OfficialStores/type', scheme, answer: () => ({ Types: types }) },
      {
        method: 'GET',
        path: '/v3.1/OfficialStores/AroundStores',
        scheme,
        query: {
          ...{ Latitude: 'number', Longitude: 'number', OrderBy: 'text', Type: 'list?' },
          ...{ SearchRangeLeftLimit: 'number', SearchRangeRightLimit: 'number', Offset: 'number', Range: 'number' },
        },
        answer: storesAround,
      },
      {
        method: 'GET',
        path: '/v3.1/OfficialStores/NewStores',
        scheme,
        query: { Day: 'number', lat: 'number', lon: 'number', Offset: 'number', Range: 'number' },
        answer: newStores,
      },
      {
        method: 'GET',
        path: '/v3.1/OfficialStores',
        scheme,
        query: { StoreId: 'id', lat: 'number', lon: 'number' },
        answer: storeDetail,
      },
      {
        method: 'POST',
        path: '/v3.1/OfficialStores/AddClick',
        scheme,
        body: { StoresId: 'id' },
        answer: () => null,
      },
      {
        method: 'GET',
        path: '/v3.1/OfficialStores/ScoreRecord',
        scheme: 'CommunityUserToken',
        query: { StoresId: 'id' },
        answer({ world, member, number }) {
          const Score = ratingsIn(world).get(ratingKey(member.id, number('StoresId')))
          // rate turns a 0 away, so a falsy value means that there is no rating. An unknown store
          // gets the same empty answer, as findStore is not asked here.
          return Score ? { Score } : {}
        },
      },
      {
        method: 'PUT',
        path: '/v3.1/OfficialStores/ScoreRecord',
        scheme: 'CommunityUserToken',
        body: rating,
        answer: (request) => rate(request, true),
      },
      {
        method: 'POST',
        path: '/v3.1/OfficialStores/ScoreRecord',
        scheme: 'CommunityUserToken',
        body: rating,
        answer: (request) => rate(request, false),
      },
    ],
  },
  actions: {
    moveOfficialStores: {
      title: '把官方店家搬到手機附近，或搬回晴川苑附近',
      // The assignment yields the new value, so the message describes the state after the switch.
      run({ world }) {
        const isMoved = (settings(world).followsPhone = !settings(world).followsPhone)
        return isMoved ? '不論手機在哪裡，附近都有官方店家。' : '官方店家都在晴川苑附近。'
      },
    },
  },
  samples: [
    { title: '官方店家', address: '/officialStore/officialStoreList', as: 'visitor' },
    { title: '官方店家：特約店家', address: '/officialStore/officialStoreDetail/7001', as: 'yijun' },
    { title: '官方店家：還沒有評分', address: '/officialStore/officialStoreDetail/7009', as: 'visitor' },
  ],
} satisfies Area
