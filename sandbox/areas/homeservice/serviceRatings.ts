/*
 * Builds the ratings shown for a sample service out of two fixed lists of reviews. One function
 * picks and cuts the list for a service, the other turns each review into a full record and
 * derives community, date, pictures and tags from its position. Nothing is random or stored, so
 * moving a review within a list changes what surrounds it.
 */
import type { ServiceScore } from '../../../src/backend/records/services.ts'
import type { Request } from '../../endpoint.ts'
import { picturePath } from '../../world/servicePictures.ts'
import type { SampleService } from '../../world/services.ts'
import { inDays } from '../../world/time.ts'
import { dateText } from '../../world/world.ts'

/**
 * Replies come last as a rest element, so a review can have none, one or several.
 */
type Review = [name: string, score: number, note: string, ...replies: string[]]

const ofCleaning: Review[] = [
  [
    '黃詩涵',
    5,
    '連窗溝和浴室玻璃的水垢都清掉了，下班回家像住進飯店。已經約好下個月。',
    '謝謝您的肯定！\n下個月會為您安排同一位管家。',
  ],
  ['吳承恩', 5, '家裡有兩隻貓，管家很細心，沙發底下的毛都吸乾淨了。'],
  ['周芸', 4, '整體很乾淨，只是四小時做三房有點趕，下次會加時數。'],
  ['歐陽佩珊', 5, '幫爸媽預約的，媽媽說比她自己擦的還亮。'],
  ['Christopher', 5, '工具自己帶，清潔劑沒有刺鼻味，家裡有寶寶也放心。'],
  [
    '蔡宗翰',
    3,
    '比約定時間晚了二十分鐘，不過有把時間補足。',
    '我們正在了解當天的狀況。',
    '很抱歉讓您久等。\n我們已調整排班，並補上一張折價券。',
  ],
  ['鄭雅文', 5, '廚房磁磚縫刷得白白的，垃圾也幫忙分類好。'],
  ['謝明哲', 5, '搬家前請來打掃，房東點交一次就過。'],
  ['洪筱婷', 4, '地板很乾淨，陽台角落漏了一小塊，反映後馬上補做。'],
  ['郭柏宇', 5, '第三次預約了，品質一直很穩定。'],
  ['曾美惠', 5, '做完會帶著我一間一間看，很負責。'],
]

const ofAnyService: Review[] = [
  ['廖家瑜', 5, '從下單到完成都很順，每個步驟都有通知，很安心。', '謝謝您的支持，期待再次為您服務！'],
  ['賴冠廷', 5, '價格寫得清清楚楚，沒有另外加價。'],
  ['徐若晴', 4, '品質不錯，希望週末可以選的時間再多一點。'],
  ['葉俊傑', 5, '鄰居推薦的，果然沒讓人失望。'],
  ['蘇怡萱', 5, '客服回覆很快，臨時改時間也幫忙處理好。'],
  ['莊凱', 5, '在 App 上點一點就好，省下很多時間。'],
  ['江淑娟', 4, '比想像中好，下次還會再訂。'],
  ['何宇軒', 5, '很準時，態度也親切。'],
  ['羅心怡', 5, '細節都有顧到，已經分享到社區群組。'],
  ['高志偉', 5, ''],
  ['潘郁婷', 4, '整體滿意，付款方式也很多。'],
  ['簡秀蘭', 5, '第一次用，長輩也覺得很方便。'],
]

const communities = ['晴川苑', '青禾居', null, '松濤園', '水岸晨光']
const tags = ['準時', '細心', '態度親切', '價格透明']

/**
 * Type 130 puts the cleaning reviews before the general ones. A ratings count above the list's
 * length just yields the whole list: 23 reviews for type 130, 12 otherwise.
 */
export const reviewsOf = ({ type, ratings }: SampleService) =>
  (type === 130 ? [...ofCleaning, ...ofAnyService] : ofAnyService).slice(0, ratings)

/** A service's ratings, the newest first. */
export const scoresOf = (service: SampleService, { fileUrl }: Request) =>
  reviewsOf(service).map(([name, score, note, ...replies], index): ServiceScore => {
    const community = communities[index % communities.length]
    // For a cleaning service, index 5 falls on day -22 and its two replies on days -21 and -20.
    const day = -2 - index * 4
    // The table sets how many pictures a review gets: index 0 has views 1, 2 and 0, index 3 just
    // view 1, index 6 views 1 and 2, and index 7 starts over.
    const views = ([1, 2, 0] as const).slice(0, [3, 0, 0, 1, 0, 0, 2][index % 7])
    return {
      order_id: service.id * 1000 + index,
      name,
      Community: community ? { Name: community } : null,
      city: '新北市',
      area: '新莊區',
      score_time: dateText(inDays(day)),
      score,
      note,
      ScorePictureList: views.map((view) => ({
        FilePath: fileUrl(picturePath(service.drawing, view)),
        IsAfter: view === 1,
      })),
      ScoreTagList: score < 5 ? [] : tags.slice(index % 3, (index % 3) + 2).map((TagName) => ({ TagName })),
      reply_detail: replies.map((reply_content, later) => ({
        reply_content,
        reply_time: dateText(inDays(day + later + 1)),
      })),
    }
  })
