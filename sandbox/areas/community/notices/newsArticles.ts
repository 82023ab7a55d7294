/*
 * Builds the fixed collection of articles, keyed by the id as text. Small helpers produce the
 * repeated HTML, and each tool of the community adds an introduction of its own. These
 * introductions enter the map first, so a handwritten article with the same id would replace one.
 * The numeric keys of the handwritten articles become strings through Object.entries, which is
 * what a lookup by the request's text needs.
 */
import { tools } from '../../../world/communityTools.ts'
import type { Drawing } from '../../../world/servicePictures.ts'

/**
 * Optional fields have defaults where the article is served: no status means published, and no
 * drawing means no lead picture.
 */
export interface NewsArticle {
  title: string
  drawing?: Drawing
  /**
   * Holds the body without the lead picture, which is put in front of it when the article is sent.
   */
  html: string
  /** The bottom buttons: text, link rule, parameter. */
  buttons?: [text: string, code: string, params: string][]
  /**
   * The Id isn't unique to an article: two of the ended events below share 84.
   */
  discussion?: { Id: number; Enabled: boolean }
  /** 1 published, 0 withdrawn, -1 deleted */
  status?: number
  /**
   * Moves the due date to three days ago instead of a year ahead; the status isn't affected.
   */
  isExpired?: boolean
  /** Its content is sent as a JSON string. */
  isEncoded?: boolean
  /** The parameter of a link without a code, which makes the picture a link. */
  pictureLink?: string
}

/**
 * The hidden inputs carry the link, code first and parameter second, so their order matters. With
 * the code '0', the parameters used here are ids of other articles: '24120502' leads to the one on
 * joining a community. Such an id has to exist in the map below. The text goes in as HTML, without
 * escaping.
 */
const link = (text: string, code: string, params: string) =>
  `<span class="unscalableView"><input type="hidden" value="${code}"><input type="hidden" value="${params}">${text}</span>`

/**
 * Each step becomes a list item, unescaped, which lets a step contain markup from link, as in
 * article 22030702. The extra fields are spread last, so they can replace the title, drawing or
 * html built here.
 */
const article = (
  title: string,
  drawing: Drawing,
  intro: string,
  heading: string,
  steps: string[],
  more?: Partial<NewsArticle>,
): NewsArticle => ({
  title,
  drawing,
  html: `<p>${intro}</p><h3>${heading}</h3><ol>${steps.map((step) => `<li>${step}</li>`).join('')}</ol>`,
  ...more,
})

/**
 * Contains line breaks and quotes. Its article is marked isEncoded, so these are escaped when the
 * content is turned into a JSON string.
 */
const introduction = `<p>包裹到了、管理費該繳了、週末想借交誼廳，打開 Dovrin 就能處理，不必再跑一趟管理室。</p>
  <h3>三件最常用的事</h3>
  <ul><li>包裹一到就通知，出示條碼就能領。</li><li>管理費線上繳，紀錄隨時查。</li><li>清潔、冷氣、洗衣，選好時間就有人到府。</li></ul>
  <p>還沒開始用？先看看${link('如何開通社區', '0', '24120502')}，再了解${link('怎麼線上繳管理費', '0', '23080701')}。</p>
  <h3>一分鐘影片導覽</h3>
  <iframe src="https://www.youtube.com/embed/00000000000"></iframe>
  <p>想讓家裡煥然一新，可以預約${link('居家清潔', '', 'serviceCommodityIntro-101')}；更多故事請見<a href="https://dovrin.example/stories">我們的網站</a>。</p>`

/**
 * The id is 2500 followed by the tool's id, so tool 42 gets 250042, the address that a sample in
 * the news area opens. The return type is spelled out because the Map constructor needs pairs, and
 * a plain array literal would be inferred as a looser array.
 */
const toolArticles = tools.map(({ id, name }): [string, NewsArticle] => [
  `2500${id}`,
  article(
    `認識「${name}」`,
    'parcel',
    `社區導入「${name}」之後，住戶在手機上就能使用，管理室也少了紙本作業。`,
    '怎麼讓我的社區也有？',
    [
      '在社區頁面找到這項功能，按下「許願開通」。',
      '邀請鄰居一起許願，人數越多越有力。',
      '我們會聯絡管委會，開通後第一時間通知您。',
    ],
  ),
])

/**
 * For events that are over. There is no drawing, so no lead picture is added, and the caller
 * passes what sets the article apart: expired, withdrawn (status 0) or deleted (status -1).
 */
const gone = (title: string, more: Partial<NewsArticle>): NewsArticle => ({
  title,
  html: '<p>活動已經結束，謝謝大家的參與。</p>',
  ...more,
})

// prettier-ignore
export const newsArticles = new Map<string, NewsArticle>([
  ...toolArticles,
  ...Object.entries({
    26030101: article('出門前，先看看生活便利通', 'plant', '下週油價、火車時刻、會員卡與發票對獎，都收在同一個地方。點上面的圖片就能打開。', '把常用的放在最前面', ['打開生活便利通，按「編輯快捷」。', '點愛心，選出最常用的工具。'], { pictureLink: 'zoduzavo-1' }),
    25062501: { title: '認識 Dovrin：把社區放進口袋', drawing: 'plant', html: introduction, isEncoded: true, discussion: { Id: 81, Enabled: true }, buttons: [['看看社區公告', '33', '']] } satisfies NewsArticle,
    24120502: article('三個步驟，開通您的社區', 'boxes', '開通之後，就能收到包裹通知、查看公告與繳管理費。', '開通方式', ['在「社區」頁點「前往開通」，畫面會出現您的開通條碼。', '到管理室出示條碼，或輸入管理室給您的序號。', '看到社區名稱出現在首頁，就完成了。'], { discussion: { Id: 82, Enabled: true } }),
    23080701: article('管理費，用手機就能繳', 'bulb', '您的社區還沒有開放線上繳費。開放之後，帳單會直接送到 Dovrin。', '可以怎麼繳？', ['信用卡：繳完立即銷帳。', 'ATM 轉帳：每張帳單都有專屬帳號。', '超商：出示手機上的條碼即可。'], { discussion: { Id: 83, Enabled: false } }),
    23010901: article('會員升級：改用手機號碼登入', 'parcel', '為了讓帳號更安全，Google 與 Facebook 帳號將改為手機號碼登入。戶別、訂單與 Mobbo 幣都會保留。', '升級只要一分鐘', ['輸入手機號碼與簡訊驗證碼。', '設定一組密碼。', '確認個人資料，領取升級禮。']),
    23032902: article('開通完成！接下來可以這樣用', 'truck', '歡迎回家。您的手機已經和社區連上線，包裹、公告與帳單都會直接通知您。', '建議先做三件事', ['允許通知，才不會錯過包裹。', '登入會員，換手機時戶別可以直接還原。', '邀請家人，一起接收家裡的消息。']),
    23051101: article('邀請好友，一起拿 Mobbo 幣', 'fruit', '把您的推薦碼分享給朋友，朋友訂購時使用，兩個人都有優惠。', '參加方式', ['在個人頁面複製推薦碼。', '請朋友訂購時填入。', '朋友的訂單直接折抵，您的獎勵會存入帳戶。'], { buttons: [['前往個人頁面', '40', '']] }),
    25052901: article('Mobbo幣與住戶優惠', 'kitchen', '訂購服務、參加活動都能累積 Mobbo幣，1 點折抵 1 元。社區附近的特約商店，也有住戶才有的折扣。', '怎麼使用', ['結帳時選擇用 Mobbo幣折抵。', '在 Mobbo幣頁兌換優惠券。', '到特約商店出示優惠畫面。'], { buttons: [['找附近的特約商店', '25', '']] }),
    26020902: article('用 Mobbo 幣換好康', 'towels', '繳費、預約服務與參加活動累積的 Mobbo 幣，可以換成服務折價券。', '本月人氣兌換', ['居家清潔折價券', '冷氣清洗折價券', '洗衣收送免運券'], { buttons: [['查看我的 Mobbo 幣', '22', ''], ['邀請好友賺更多', '0', '23051101']] }),
    22030702: article('特約商店服務暫停公告', 'paint', '我們正在整理合作店家與優惠內容，這段期間特約商店暫停服務。', '暫停期間', ['已領取的優惠仍可在期限內使用。', `想找其他優惠，可以看看${link('Mobbo 幣兌換', '0', '26020902')}。`], { isEncoded: true }),
    26120106: article('颱風來之前，陽台要做的五件事', 'plant', '強風最先吹動的，是陽台上的小東西。花半小時整理，就能安心過夜。', '五件事', ['把盆栽、曬衣桿與鞋架移進室內。', '清掉排水孔的落葉。', '鎖好落地窗，檢查窗框有沒有鬆動。', '收起遮陽簾與吊掛的裝飾。', '把手電筒與行動電源充飽電。']),
    26120105: article('第一次當管委，從哪裡開始？', 'boxes', '不必什麼都懂，先知道事情該問誰就好。', '第一個月', ['向前任管委交接文件與合約到期日。', '和社區經理一起巡檢，從地下室走到頂樓。', '看懂最近三個月的財務報表。']),
    26120104: article('和毛孩一起當好鄰居', 'pet', '大多數的抱怨，來自聲音、氣味與電梯裡的驚嚇。', '幾個小習慣', ['進出公共區域繫上牽繩。', '搭電梯前，先問問鄰居介不介意。', '出門前先散步，減少獨自在家時的吠叫。']),
    26120103: article('公共電費怎麼省？', 'bulb', '梯廳、車道與機房的用電，是管理費的一大支出。', '先從這裡看起', ['停車場改用感應式照明。', '依季節調整抽排風機的時段。', '請電力公司試算更合適的契約容量。']),
    26120102: article('中庭的樹，多久該修剪一次？', 'plant', '多數喬木一年一到兩次就夠，颱風季前是最好的時間。', '修剪之前', ['請園藝廠商標出枯枝與過密的枝條。', '避開鳥類築巢的春天。', '提前三天公告，提醒住戶移車。']),
    26120101: article('三分鐘看懂社區規約', 'paint', '規約是住戶一起訂的約定，入住前值得先看一遍。', '先找這三段', ['公共空間的使用時間與押金。', '裝潢施工的時段與保證金。', '寵物、噪音與垃圾分類的規定。']),
    24090101: gone('中秋烤肉料理募集', { isExpired: true, discussion: { Id: 84, Enabled: true } }),
    24070101: gone('夏日節電挑戰', { status: 0 }),
    24060101: gone('端午包粽體驗', { status: 0, discussion: { Id: 84, Enabled: true } }),
    24050101: gone('母親節花束預購', { status: -1 }),
  }),
])
