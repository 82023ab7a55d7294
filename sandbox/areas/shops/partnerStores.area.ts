/*
 * Answers the calls about partner stores: the areas and categories to choose from, a filtered,
 * sorted and paged list, and one store's details. Little is written down per store: factsOf works
 * out place, area, popularity and price from the index in the list, and the id comes from the same
 * index. The index therefore travels along through filter and sort. Some fixed indexes lack a
 * field, so that the app also meets incomplete stores.
 */
import type { Area } from '../../area.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import { site } from '../../site.ts'
import { metresBetween, placeAt } from './distances.ts'
import { storePicture, type Goods } from './storePictures.ts'
import { storeSiteUrl } from './storeSite.ts'

/**
 * AreaId is the position here plus one. factsOf takes index % 3, which never reaches the fourth
 * entry, so AreaId 4 finds nothing.
 */
const areas = ['板橋區', '新莊區', '中和區', '土城區']
/**
 * CategoryId is the position plus one, while the stores name their category by its text.
 */
const categories = ['生活', '美食', '美容', '休閒']

/** 土城區 has no stores. */
// prettier-ignore
const stores: [name: string, category: string, goods: Goods][] = [
  ['晨麥烘焙', '美食', 'bread'], ['麵對麵小館', '美食', 'noodles'], ['老爸 & 女兒咖啡', '美食', 'coffee'], ['一杯好茶', '美食', 'tea'],
  ['甜甜圈與蛋糕', '美食', 'cake'], ['果然鮮果汁', '美食', 'fruit'], ['巷子裡的牛肉麵', '美食', 'noodles'], ['拾光咖啡', '美食', 'coffee'],
  ['阿嬤的刈包', '美食', 'bread'], ['珍珠日和', '美食', 'tea'], ['小山丘甜點', '美食', 'cake'], ['南洋叻沙麵', '美食', 'noodles'],
  ['橙橙水果行', '美食', 'fruit'], ['黑貓咖啡', '美食', 'coffee'], ['日光吐司', '美食', 'bread'], ['清心茶坊', '美食', 'tea'],
  ['幸福鬆餅', '美食', 'cake'], ['溫州餛飩麵', '美食', 'noodles'], ['豆子咖啡研究室', '美食', 'coffee'], ['歐風麵包屋', '美食', 'bread'],
  ['冬瓜茶專賣', '美食', 'tea'], ['月光蛋糕', '美食', 'cake'], ['番茄麵食堂', '美食', 'noodles'], ['芒果季節', '美食', 'fruit'],
  ['淨淨洗衣坊', '生活', 'laundry'], ['安安藥局', '生活', 'pharmacy'], ['綠手指園藝', '生活', 'plant'], ['毛毛寵物', '生活', 'pet'],
  ['剪刀石頭布髮廊', '美容', 'salon'], ['輕輕毛巾浴', '美容', 'towels'], ['風格單車', '休閒', 'bicycle'], ['夜讀書店', '休閒', 'books'],
]

/** Spread evenly, so that every order of the list differs. */
const factsOf = (index: number) => ({
  place: placeAt([((index * 370) % 2900) - 1300, ((index * 530) % 3100) - 1500]),
  area: index % 3,
  popularity: (index * 37) % 101,
  price: 60 + ((index * 83) % 640),
})

/**
 * Keyed by the Sort of the request; the comparators get indexes, not stores. Any other Sort has no
 * entry and falls back to nearest first. Index 1 has popularity 37 and price 143, index 2 has 74
 * and 226, so 3 and 5 put index 2 first, and 4 puts index 1 first.
 */
const orders: Record<number, (a: number, b: number) => number> = {
  3: (a, b) => factsOf(b).popularity - factsOf(a).popularity,
  4: (a, b) => factsOf(a).price - factsOf(b).price,
  5: (a, b) => factsOf(b).price - factsOf(a).price,
  // Reverses the order of the list, so the last entry comes first.
  6: (a, b) => b - a,
}

/**
 * storeDetail subtracts idOf(0) to get back to the index. The sample addresses have ids written
 * out and would not follow a new base.
 */
const idOf = (index: number) => 9001 + index

function listStores(request: Request) {
  const { text, number, fileUrl } = request
  const phone = { latitude: Number(text('Location.Latitude')), longitude: Number(text('Location.Longitude')) }
  const distance = (index: number) => metresBetween(phone, factsOf(index).place)
  const offset = number('Page.Offset')
  // The index is noted before anything is filtered out, because facts, ids and gaps depend on the
  // position in the full list.
  const matches = stores
    .map((store, index) => ({ store, index }))
    .filter(({ store: [name, category], index }) => {
      // Without an id every category passes; an id beyond the list matches no store.
      const isInCategory = !text('CategoryId') || categories[number('CategoryId') - 1] === category
      const isInArea = !text('AreaId') || factsOf(index).area === number('AreaId') - 1
      return isInCategory && isInArea && name.includes(text('KeyWord'))
    })
    .sort((a, b) => orders[number('Sort')]?.(a.index, b.index) ?? distance(a.index) - distance(b.index))
  // Cuts out the page before shaping its rows. Indexes 3, 10, 17, 24 and 31 get an empty
  // description, 5, 16 and 27 an empty picture address, and 30 no Distance, though sorting still
  // uses it.
  return {
    Stores: matches
      .slice(offset, offset + number('Page.MaxCount'))
      .map(({ store: [Name, category, goods], index }) => ({
        Id: idOf(index),
        Name,
        Description:
          index % 7 === 3 ? '' : `${areas[factsOf(index).area]}・${category}，平均消費 ${factsOf(index).price} 元`,
        ImageUrl: index % 11 === 5 ? '' : fileUrl(storePicture(goods)),
        ...(index !== 30 && { Distance: distance(index) }),
      })),
  }
}

/**
 * Monday has to come first: storeDetail closes on day 0 and opens longer on days 5 and 6.
 */
const week = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']

/** The second store has no photos, the fourth no discount, the fifth neither hours nor a position. */
function storeDetail(request: Request) {
  const { number, fileUrl } = request
  // 9001 gives 0. A lower id gives a negative index, which finds nothing in the array and is
  // refused like one past the end.
  const index = number('storeId') - idOf(0)
  const store = stores[index]
  if (!store) throw new Refusal(404001, '找不到這家店')
  const [Name, Category, goods] = store
  const { place, area } = factsOf(index)
  const hours = week.map((name, day) => [name, day === 0 ? '公休' : day > 4 ? '09:00-21:30' : '10:30-20:00'])
  // Gaps take different forms: an empty list for Banner, empty texts for Phone and Url, and
  // missing keys for MemberSpecial, BussinessHours and Location. The third store has its daily
  // hours but an empty Default.
  return {
    Name,
    Category,
    Area: areas[area],
    Banner: index === 1 ? [] : ([1, 2, 3] as const).map((view) => ({ ImageUrl: fileUrl(storePicture(goods, view)) })),
    ...(index !== 3 && {
      MemberSpecial: [
        { Name: '住戶折扣', Description: '出示電子識別證，結帳享 9 折。' },
        { Name: '來店禮', Description: '單筆滿 300 元，送當日小點一份。' },
      ],
    }),
    Phone: index === 4 ? '' : `02-8252${idOf(index)}`,
    Address: `新北市${areas[area]}民生路 ${idOf(index) - 8900} 號 #1 櫃`,
    Url: index === 4 ? '' : storeSiteUrl(request),
    ...(index !== 4 && {
      BussinessHours: { Default: index === 2 ? '' : '週二至週日營業', ...Object.fromEntries(hours) },
      Location: { Latitude: place.latitude, Longitude: place.longitude },
    }),
  }
}

const scheme = 'CommunityUserToken'

export default {
  title: '社區特約',
  hosts: {
    maps: site(`${import.meta.dirname}/map.html`, '地圖搜尋'),
    'partner-reports': site(`${import.meta.dirname}/partner-report.html`, '特約商家通報'),
  },
  routes: {
    receive: [
      {
        method: 'GET',
        path: '/v3.22/Brellan/Area',
        scheme,
        answer: () => ({ Areas: areas.map((AreaName, index) => ({ AreaId: index + 1, AreaName })) }),
      },
      {
        method: 'GET',
        path: '/v3.22/Brellan/Category',
        scheme,
        answer: () => ({
          Categories: categories.map((CategoryName, index) => ({ CategoryId: index + 1, CategoryName })),
        }),
      },
      {
        method: 'GET',
        path: '/v3.22/Brellan/Store',
        scheme,
        query: {
          ...{ KeyWord: 'text?', Sort: 'id?', CategoryId: 'id?', AreaId: 'id?' },
          ...{ 'Location.Latitude': 'text', 'Location.Longitude': 'text', 'Page.Offset': 'id', 'Page.MaxCount': 'id' },
        },
        answer: listStores,
      },
      { method: 'GET', path: '/v3.22/Brellan/Store/{storeId}', scheme, answer: storeDetail },
    ],
  },
  samples: [
    { title: '社區特約', address: '/appointedStore/appointedStoreList', as: 'yijun' },
    { title: '社區特約搜尋', address: '/appointedStore/appointedStoreSearch', as: 'yijun' },
    { title: '社區特約搜尋：咖啡', address: '/appointedStore/appointedStoreSearch/咖啡', as: 'yijun' },
    { title: '特約商家', address: '/appointedStore/appointedStoreDetail/9001', as: 'yijun' },
    { title: '特約商家：沒有照片', address: '/appointedStore/appointedStoreDetail/9002', as: 'yijun' },
    { title: '特約商家：沒有優惠', address: '/appointedStore/appointedStoreDetail/9004', as: 'yijun' },
    { title: '特約商家：沒有電話與營業時間', address: '/appointedStore/appointedStoreDetail/9005', as: 'yijun' },
    { title: '特約服務暫停公告', address: '/appointedStore/appointedStoreServiceStop', as: 'visitor' },
  ],
} satisfies Area
