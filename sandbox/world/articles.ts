/*
 * Holds the sample articles of the information station and seeds them as an area's data. Ids
 * follow from the position in `seeds`: the first is 9100, the fourth 9097, the last of the 28 is
 * 9073. A row added at the top therefore shifts the ids below it, and the saved ids then point to
 * other articles.
 */
import { defineData } from '../area.ts'
import type { Drawing } from './servicePictures.ts'

/**
 * Listed in another order than `SortIdx` gives: type 3 stands first here but sorts third.
 */
export const articleTypes = [
  { MainTypeId: 3, MainTypeName: '社區大小事', SortIdx: 3 },
  { MainTypeId: 1, MainTypeName: '居家清潔', SortIdx: 1 },
  { MainTypeId: 2, MainTypeName: '修繕節能', SortIdx: 2 },
  { MainTypeId: 4, MainTypeName: '生活提案', SortIdx: 4 },
  { MainTypeId: 5, MainTypeName: '法規專欄', SortIdx: 5 },
]

// prettier-ignore
const seeds: [type: number, drawing: Drawing | null, title: string][] = [
  [1, 'cleaning', '年終大掃除不累人：一天一區的七日計畫'],
  [2, 'aircon', '冷氣冬天也要顧，收機前做好這三件事'],
  [3, 'parcel', '包裹爆量季，管理室最希望你知道的事'],
  [4, 'plant', '北向陽台也養得活的五種香草'],
  [1, 'kitchen', '小蘇打還是檸檬酸？廚房油垢這樣分'],
  [2, 'faucet', '水費突然變高？三分鐘自己抓漏'],
  [4, 'pet', '公寓養貓，讓毛孩和鄰居都安心'],
  [1, 'washer', '洗衣機有霉味，問題多半出在這裡'],
  [3, 'car', '訪客車位怎麼排才公平？三個社區的做法'],
  [2, 'bulb', '燈泡色溫怎麼挑？每個房間都不一樣'],
  [1, 'mattress', '過敏兒的臥室，從床墊除蟎開始'],
  [4, 'fruit', '冬季水果保存指南：哪些不該進冰箱'],
  [3, null, '第一次參加區權會，先看懂這五個名詞'],
  [1, 'towels', '毛巾越洗越硬？少放一樣東西就好'],
  [2, 'filter', '淨水器濾心多久換？看水量比看日期準'],
  [4, 'boxes', '小坪數收納：先丟、再分、最後才買盒子'],
  [1, 'laundry', '羽絨外套可以在家洗嗎？'],
  [3, 'truck', '搬家前一週，記得先向管理室登記'],
  [2, 'paint', '牆面冒出壁癌，重漆之前先找水源'],
  [1, 'cleaning', '浴室水垢不用刷，濕敷十分鐘'],
  [4, 'plant', '出遠門七天，盆栽自動給水的方法'],
  [1, 'kitchen', '冰箱除臭，從每月一次的清空日開始'],
  [3, 'pet', '中庭遛狗公約，這個社區這樣談成的'],
  [1, 'towels', '紗窗不用拆，兩塊海綿就洗乾淨'],
  [2, 'bulb', '待機也在吃電：家裡最耗電的五個插頭'],
  [1, 'mattress', '棉被多久曬一次？潮濕天的替代做法'],
  [1, 'washer', '雨天室內晾衣不發臭的排法'],
  [1, 'boxes', '換季衣物這樣收，明年拿出來不泛黃'],
]

/**
 * Also builds the withdrawn articles, whose ids 9001 and 9002 are set by hand. Both are among the
 * saved ones, so a saved id need not be found in `articles`.
 */
const article = ([type, drawing, title]: (typeof seeds)[number], id: number) => ({ id, type, drawing, title })

/** The information station's articles, newest first, and who has saved which. */
export const stationIn = defineData(() => ({
  articles: seeds.map((seed, index) => article(seed, 9100 - index)),
  withdrawn: [
    article([3, 'fruit', '中秋社區市集，攤位招募中'], 9001),
    article([2, 'aircon', '夏季節電獎勵，九月底截止'], 9002),
  ],
  saved: [9100, 9001, 9097, 9002].map((id) => ({ member: 'yijun', id })),
}))
