/*
 * Serves the shops around one community: a list that can be filtered and sorted, a detail page,
 * notices of new shops and offers, and ratings given by devices. The shops are a fixed table whose
 * order determines their ids, while ratings live in the world's data and are merged with the
 * earlier scores whenever a score is read. A rating passes through ownRatings, which ties it to
 * the requesting device, and then rate, which adds or changes that device's single entry. Contract
 * dates are counted from today, so the samples don't age.
 */
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { inDays } from '../../world/time.ts'
import { dateText } from '../../world/world.ts'
import { metresBetween, placeAt } from './distances.ts'
import { storePicture, storePictures, streetPicture, type Goods } from './storePictures.ts'
import { storeSite, storeSiteUrl } from './storeSite.ts'

const community = '18030501'
/**
 * Gets the same tool as the community above but no shops, which makes the empty list reachable.
 */
const withoutStores = '21090302'
const toolId = 55

const kinds = [
  { id: 3, name: '餐飲小吃' },
  { id: 7, name: '生活服務' },
  { id: 9, name: '健康美容' },
]

interface Store {
  /**
   * One of the ids in kinds; the list request filters on it.
   */
  kind: number
  name: string
  goods: Goods
  /** Metres north and east of the community. */
  offset: [number, number]
  /**
   * Left out of the list reply when undefined and sent as null in the detail reply, while an empty
   * text is sent as it is in both.
   */
  subtitle?: string
  /** Scores from before the sandbox started. */
  earlier?: { count: number; average: number }
  /** Days from now until its contract starts and ends; "open" has no end. */
  contract?: [start: number, end: number | 'open']
  /**
   * Any value, even 0, marks the shop as new, because only its presence is tested.
   */
  addedDaysAgo?: number
  /**
   * Spread last into the detail reply, so its keys replace the defaults, as with a city of null.
   * Its note is also copied into the contract entry.
   */
  more?: Record<string, unknown>
  /**
   * Makes rate answer with an empty list, for new and changed ratings alike.
   */
  refusesRatings?: boolean
}

// prettier-ignore
const stores: Store[] = [
  { kind: 3, name: '轉角咖啡', goods: 'coffee', offset: [90, 60], subtitle: '自家烘豆，住戶外帶第二杯半價', earlier: { count: 18, average: 4.6 }, contract: [-90, 275], more: { note: '出示 Dovrin 社區頁面即可享優惠。', discount: '外帶第二杯半價\n每月 1 日，手沖咖啡買一送一' } },
  { kind: 3, name: '阿水伯麵店', goods: 'noodles', offset: [-180, 140], subtitle: '三代傳承的乾麵與滷味', earlier: { count: 42, average: 4.2 } },
  { kind: 3, name: '日日麵包', goods: 'bread', offset: [240, -210], subtitle: '每天下午三點出爐', earlier: { count: 25, average: 4.8 }, contract: [-3, 362], more: { discount: '住戶滿 200 元折 20 元' } },
  { kind: 3, name: '青青手搖茶', goods: 'tea', offset: [-420, -160], subtitle: '', earlier: { count: 9, average: 3.9 }, addedDaysAgo: 2 },
  { kind: 7, name: '潔淨家自助洗衣', goods: 'laundry', offset: [60, -130], subtitle: '24 小時營業，附摺衣桌', earlier: { count: 12, average: 4 }, contract: [-500, -30], more: { note: '續約洽談中。' } },
  { kind: 7, name: '小城單車行', goods: 'bicycle', offset: [640, 380], subtitle: '補胎、保養、租借親子車', earlier: { count: 6, average: 4.5 } },
  { kind: 7, name: '巷弄花店', goods: 'plant', offset: [-90, -260], subtitle: '陽台盆栽代客照顧', refusesRatings: true },
  { kind: 7, name: '二樓書店', goods: 'books', offset: [980, -520], earlier: { count: 31, average: 4.7 }, more: { city: null } },
  { kind: 7, name: '毛孩好朋友寵物店', goods: 'pet', offset: [-760, 640], subtitle: '美容、住宿、飼料宅配', contract: [-20, 'open'], earlier: { count: 15, average: 4.3 } },
  { kind: 9, name: '安心藥局', goods: 'pharmacy', offset: [130, 220], subtitle: '可代領慢性處方箋', earlier: { count: 20, average: 4.9 }, contract: [-200, 165], more: { discount: '保健食品 9 折' } },
  { kind: 9, name: '剪刀手髮廊', goods: 'salon', offset: [-310, 420], subtitle: '預約制，長輩到府剪髮', earlier: { count: 8, average: 4.1 } },
]

const storesIn = defineData(() => ({ ratings: [] as { id: number; store: number; device: string; score: number }[] }))

/**
 * The id follows from the position: the first shop is 5101, the fifth 5105. Inserting or
 * reordering shops shifts the ids that the samples, stored ratings, phone numbers and addresses
 * rely on, so new shops belong at the end.
 */
const idOf = (store: Store) => 5101 + stores.indexOf(store)

function findStore({ number }: Request, field: string) {
  const store = stores.find((entry) => idOf(entry) === number(field))
  if (!store) throw new Refusal(404001, '找不到這家店')
  return store
}

function scoreOf({ world }: Request, store: Store) {
  const { count, average } = store.earlier ?? { count: 0, average: 0 }
  const scores = storesIn(world).ratings.filter((rating) => rating.store === idOf(store))
  // Turns the earlier average back into a sum before adding new scores. With 9 scores averaging
  // 3.9 and a new 5, the total is 35.1 + 5 = 40.1, and 40.1 / 10 rounds to 4.
  const total = scores.reduce((sum, { score }) => sum + score, count * average)
  const score_count = count + scores.length
  // Without any score the average is 0; dividing would give NaN.
  return { score_count, average_score: score_count ? Number((total / score_count).toFixed(1)) : 0 }
}

/**
 * Any other community gets an empty list, which the handlers below pass on as an empty result or
 * null.
 */
const storesOf = ({ text }: Request) => (text('com_id') === community ? stores : [])

function listStores(request: Request) {
  const { number, value, fileUrl } = request
  const phone = { latitude: number('latitude'), longitude: number('longitude') }
  // Both coordinates at 0 mean that the phone has no position; the rows then carry no distance.
  const isLocated = phone.latitude !== 0 || phone.longitude !== 0
  // Accepts a missing type, a single one or a list: nothing becomes [], "3" becomes [3], and ["3",
  // "7"] becomes [3, 7]. An empty result means no filter.
  const wanted = [value('type') ?? []].flat().map(Number)
  const rows = storesOf(request)
    .filter(({ kind }) => !wanted.length || wanted.includes(kind))
    .map((store) => ({
      id: idOf(store),
      name: store.name,
      title_image: store.goods === 'salon' ? '' : fileUrl(storePicture(store.goods)),
      ...scoreOf(request, store),
      ...(store.subtitle !== undefined && { subtitle: store.subtitle }),
      ...(isLocated && { distance: metresBetween(phone, placeAt(store.offset)) }),
      special: !!store.contract,
    }))
  // Any order_by other than 0 sorts by score, best first; 0 sorts by distance, nearest first.
  // Without distances all rows tie and keep the table's order. Sorting in place is fine because
  // rows is a new array; sorting stores itself would change every id.
  return number('order_by')
    ? rows.sort((a, b) => b.average_score - a.average_score)
    : rows.sort((a, b) => (a.distance ?? 0) - (b.distance ?? 0))
}

/**
 * Keeps the first ten characters, the date part, so that a time of day can be appended or the
 * hyphens replaced.
 */
const day = (days: number) => dateText(inDays(days)).slice(0, 10)

function contractOf({ contract, more }: Store) {
  if (!contract) return []
  const [start, end] = contract
  // An open contract has no due date: due stays null and dueC becomes an empty text.
  const due = end === 'open' ? null : day(end)
  const [startC, dueC] = [day(start), due].map((date) => date?.replaceAll('-', '/') ?? '')
  // For [-3, 362] the contract runs from the start of the day three days ago to the last second of
  // the day 362 days ahead. An expired contract is still sent, with a due date in the past.
  return [{ start: `${day(start)} 00:00:00`, due: due && `${due} 23:59:59`, startC, dueC, note: more?.note ?? '' }]
}

function storeDetail(request: Request) {
  const store = findStore(request, 'StoresId')
  const { name, goods, subtitle, more } = store
  const photo = (view: 1 | 2 | 3) => ({ uri: request.fileUrl(storePicture(goods, view)) })
  // Two shops stand for sparse data: they lose contacts, link, first image list and content, so
  // the page can be seen with gaps.
  const isPlain = goods === 'noodles' || goods === 'salon'
  return {
    name,
    average_score: scoreOf(request, store).average_score,
    title_image: photo(1).uri,
    StoreSpecialList: contractOf(store),
    StoreContactList: isPlain ? null : [{ phone: `02-2255${idOf(store)}` }],
    city: '新北市',
    area: '板橋區',
    address: `文化路二段 ${idOf(store) - 5000} 號`,
    link_name: isPlain ? '' : `${name}的網站`,
    link_uri: isPlain ? '' : storeSiteUrl(request),
    StoreImageList1: isPlain ? null : [photo(1), photo(2), photo(3)],
    StoreImageList2: store.contract ? [photo(3), photo(2)] : [],
    discount: '',
    subtitle: subtitle ?? null,
    content: isPlain ? '' : `${name}就在社區附近，走路就到。\n老闆說：「把鄰居當家人，就是我們的招牌。」`,
    ...more,
  }
}

/**
 * Builds a handler from a test on a shop; shops that fail it add nothing to the reply. For the
 * offers the contract must start later than seven days ago, so a start of -3 passes and -20 does
 * not.
 */
const latest = (isLatest: (store: Store) => boolean) => (request: Request) =>
  storesOf(request).flatMap((store) => (isLatest(store) ? { id: String(idOf(store)) } : []))

function ownRatings({ world, device, text, number }: Request) {
  // The serial number sent must be that of the requesting device, so no device can read or change
  // another's rating.
  if (text('device_sn') !== device.code) throw new Refusal(403000, 'This is another device')
  return storesIn(world).ratings.filter(
    (rating) => rating.store === number('stores_id') && rating.device === device.code,
  )
}

/**
 * Handles both adding and changing. An unknown shop throws, while a refused rating returns an
 * empty list, and success returns the rating's id.
 */
function rate(request: Request, isNew: boolean) {
  const score = request.number('score')
  const [own] = ownRatings(request)
  // The last test refuses a new rating when one exists and a change when none does, which keeps
  // one rating for each device and shop.
  const isRefused = findStore(request, 'stores_id').refusesRatings || score < 1 || score > 5 || isNew !== !own
  // score_id is read only when changing: adding with an existing rating is already refused, and
  // without one the check stops at own. The adding route doesn't declare that field.
  if (isRefused || (own && own.id !== request.number('score_id'))) return []
  const { ratings } = storesIn(request.world)
  // Ids count up from 8001 by the number of stored ratings. They stay unique because ratings are
  // added but never removed here.
  const rating = own ?? {
    id: 8001 + ratings.length,
    store: request.number('stores_id'),
    device: request.device.code,
    score,
  }
  // When changing, rating is the stored object itself, so this line updates the world directly and
  // nothing needs to be pushed.
  rating.score = score
  if (!own) ratings.push(rating)
  return [{ id: rating.id }]
}

const scheme = 'CommunityUser'
const ofCommunity = { com_id: 'text' } as const
const rating = { stores_id: 'id', device_sn: 'text' } as const

export default {
  title: '周邊店家',
  hosts: { 'store-site': storeSite },
  files: storePictures,
  seed(world) {
    // Both communities get the tool, but only the first has shops to show behind it.
    for (const { id, tools } of world.communities) if (id === community || id === withoutStores) tools[toolId] = 0
  },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/Stores/FilterOrigLocationStoreList',
        scheme,
        query: { ...ofCommunity, latitude: 'number', longitude: 'number', order_by: 'number', type: 'list?' },
        answer: listStores,
      },
      {
        method: 'GET',
        path: '/Stores/FilterStoreTypeByHasStores',
        scheme,
        query: ofCommunity,
        // Sends null instead of an empty list when the community has no shops.
        answer: (request) => (storesOf(request).length ? kinds : null),
      },
      {
        method: 'GET',
        path: '/Stores/VipCommunityFile',
        scheme,
        query: ofCommunity,
        // Yields one picture for a community with shops and an empty list for any other, whatever
        // the number of shops.
        answer: (request) =>
          storesOf(request)
            .slice(0, 1)
            .map(() => ({ Url: request.fileUrl(streetPicture) })),
      },
      {
        method: 'GET',
        path: '/Stores/NotificationNewStores',
        scheme,
        query: { ...ofCommunity, days: 'number' },
        answer: latest(({ addedDaysAgo }) => addedDaysAgo !== undefined),
      },
      {
        method: 'GET',
        path: '/Stores/NotificationNewSpecial',
        scheme,
        query: { ...ofCommunity, days: 'number' },
        answer: latest(({ contract }) => !!contract && contract[0] > -7),
      },
      { method: 'GET', path: '/Stores/StoreDetail', scheme, query: { StoresId: 'id' }, answer: storeDetail },
      { method: 'GET', path: '/Stores/UpdateClickThrough', scheme, query: { StoresId: 'id' }, answer: () => null },
      {
        method: 'GET',
        path: '/Stores/FilterStoreScore',
        scheme,
        query: rating,
        // The score goes out as text, although it is stored and received as a number. The list
        // holds at most one rating.
        answer: (request) => ownRatings(request).map(({ id, score }) => ({ id, score: String(score) })),
      },
      {
        method: 'POST',
        path: '/Stores/InsertStoreScore',
        scheme,
        body: { ...rating, score: 'number' },
        answer: (request) => rate(request, true),
      },
      {
        method: 'POST',
        path: '/Stores/UpdateStoreScore',
        scheme,
        body: { ...rating, score: 'number', score_id: 'id' },
        answer: (request) => rate(request, false),
      },
    ],
  },
  samples: [
    { title: '周邊店家', address: `/communityStore/communityStoreList/${community}`, as: 'yijun' },
    { title: '周邊店家：還沒有店家', address: `/communityStore/communityStoreList/${withoutStores}`, as: 'yijun' },
    { title: '店家：特約中，有優惠', address: '/communityStore/communityStoreDetail/5101', as: 'yijun' },
    { title: '店家：資料很少', address: '/communityStore/communityStoreDetail/5102', as: 'yijun' },
    { title: '店家：特約已過期', address: '/communityStore/communityStoreDetail/5105', as: 'yijun' },
    { title: '店家：不接受評分', address: '/communityStore/communityStoreDetail/5107', as: 'yijun' },
    { title: '店家：特約無期限', address: '/communityStore/communityStoreDetail/5109', as: 'visitor' },
  ],
} satisfies Area
