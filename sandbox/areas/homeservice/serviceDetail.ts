/*
 * Turns a sample service into the full record of that service. serviceDetail converts the plain
 * fields itself and asks the helpers for the parts that depend on the kind of service: covered
 * areas, steps, price text and payment options. The long descriptions are HTML, joined from
 * strings by `list` and `question`. Nothing is stored or changed, and the request supplies only
 * the host and the file addresses.
 */
import type { Service } from '../../../src/backend/records/services.ts'
import type { Request } from '../../endpoint.ts'
import { takesEnterpriseCoins } from '../../world/enterpriseCoins.ts'
import { cities } from '../../world/places.ts'
import { picturePath } from '../../world/servicePictures.ts'
import type { SampleService } from '../../world/services.ts'

/**
 * An id that isn't here, such as 6, gets an empty name in paymentOptionsOf.
 */
const paymentNames: Record<number, string> = {
  1: '信用卡',
  2: 'ATM轉帳',
  3: '超商代碼繳費',
  4: '現金',
  5: '全盈+PAY',
  7: 'Google Pay',
  8: 'Apple Pay',
}
const [transfer, store, cash] = [2, 3, 4]

/**
 * Transfer, store and cash have no timing, whatever isChargedAfterwards says.
 */
function paymentTiming({ isChargedAfterwards }: SampleService, type: number) {
  if ([transfer, store, cash].includes(type)) return 'None'
  return isChargedAfterwards ? 'AfterServiceCompleted' : 'AfterOrderEstablished'
}

/**
 * The result follows the order of `cities`, not of `names`. A name that `cities` lacks is skipped
 * without an error, so the spelling must match exactly.
 */
const areasOf = (names: string[]) =>
  cities
    .filter(({ city }) => names.includes(city))
    .map(({ city, area }) => ({ MainName: city, AreaList: area.map(({ area }) => ({ ParentName: area })) }))

/**
 * A service limited to certain households names them in ServiceOpenCommunity instead, so it has no
 * areas. Even an empty `only` counts as such a limit. Products cover the whole of `cities`, other
 * services just three of them.
 */
function coveredAreas({ households, isProduct }: SampleService) {
  if (households?.only) return []
  return areasOf(isProduct ? cities.map(({ city }) => city) : ['臺北市', '新北市', '桃園市'])
}

/**
 * Lines are inserted as HTML, which lets pricePlan embolden the price. Text with special
 * characters must therefore arrive already escaped.
 */
const list = (tag: 'ul' | 'ol', lines: string[]) =>
  `<${tag}>${lines.map((line) => `<li>${line}</li>`).join('')}</${tag}>`
const question = (asked: string, answer: string) => `<p><strong>${asked}</strong><br>${answer}</p>`

/**
 * The first match wins: a product with order mode 2 or 3 gets the steps of that mode, and a
 * product for households gets the product's steps.
 */
function steps({ orderMode, isProduct, households }: SampleService) {
  if (orderMode === 2) return ['點選「立即前往」', '在合作夥伴的頁面填寫資料', '由合作夥伴與您確認']
  if (orderMode === 3) return ['留下需求與聯絡方式', '廠商在聊天室與您討論', '約時間到府丈量、報價']
  if (isProduct) return ['選擇規格與數量', '填寫收件資料並付款', '出貨後通知您']
  if (households) return ['線上預約並付款', '把物品交給管理室', '在訂單頁查看進度']
  return ['選擇項目與時間', '服務人員前一天與您確認', '準時到府，完成後一起驗收']
}

/**
 * A price given as text replaces the whole list. Past that return the price is a number, so it can
 * be formatted with separators: 1680 becomes $1,680. A minimum spend of 0 adds no line, and a
 * promotion isn't mentioned for a service with a quotation.
 */
function pricePlan({ price, minimumSpend, hasPromotion, isQuotation }: SampleService) {
  if (typeof price === 'string') return `<p>${price}。詳細內容會在確認需求後向您說明，您同意前不會收取任何費用。</p>`
  return list('ul', [
    `基本方案 <strong>$${price.toLocaleString('en-US')}</strong> 起，依選擇的項目計價`,
    '價格皆已含稅，不會在現場另外加價',
    ...(minimumSpend ? [`單筆訂單最低消費 $${minimumSpend.toLocaleString('en-US')}`] : []),
    ...(hasPromotion && !isQuotation ? ['多件優惠會在下單時自動折抵'] : []),
  ])
}

const terms = list('ol', [
  '訂單成立後，服務前 24 小時可免費取消或改期；逾時取消酌收訂單金額 30%。',
  '請事先收妥現金與貴重物品。服務造成的損壞，請於 48 小時內告知，我們會負責修復或賠償。',
  '遇颱風等天災停班時，我們會主動與您改期，不另收費。',
  '您的姓名、電話與地址，只會提供給執行這筆訂單的廠商。',
])

/**
 * Keeps the order of service.paymentTypes. Only the transfer has a minimum, 1000; the other types
 * get 0.
 */
export const paymentOptionsOf = (service: SampleService) =>
  service.paymentTypes.map((id) => ({
    PaymentTypeId: id,
    PaymentTypeName: paymentNames[id] ?? '',
    MinimumOrderAmountOfEnablePaymentType: id === transfer ? 1000 : 0,
    PaymentTimingName: paymentTiming(service, id),
  }))

/** The answer of GetMainDetail. */
export function serviceDetail(service: SampleService, { fileUrl, header }: Request): Service {
  const { drawing, households, winBack } = service
  // The host is taken from the request, so the link leads back to the address that the app itself
  // called.
  const help = `<a href="http://${header('host')}/hosts/help/">說明中心</a>`
  // Services that lead elsewhere have one banner picture.
  const views = ([0, 1, 2] as const).slice(0, service.orderMode === 2 ? 2 : 3)
  // responseDays drives two fields: 2 days set is_callback to 1 and give a SlowestResponse of
  // 172800 seconds, while 0 or no value gives 0 and an empty list. Missing flags become false, and
  // a missing minimum, gift or upload note becomes null. ServiceProcessMode differs: a processMode
  // that is absent is passed on as it is. Time type 9 has neither a working note nor a warning
  // note.
  return {
    service_id: service.id,
    service_title: service.title,
    type_id: service.type,
    type_parent: service.category,
    image_file: views.map((view) => fileUrl(picturePath(drawing, view))),
    is_check: service.isClosed ? 0 : 1,
    is_app: !service.isHiddenInApp,
    is_callback: service.responseDays ? 1 : 0,
    is_platform_consultation: Boolean(service.hasConsultation),
    has_promotion: Boolean(service.hasPromotion),
    order_mode_id: service.orderMode,
    NegotiateModeId: service.isQuotation ? 2 : 1,
    IsProductMode: Boolean(service.isProduct),
    ServiceProcessMode: service.processMode && { Mode: service.processMode },
    reservation: [1, 2, 4],
    delay_work_day: service.isSameDay ? 0 : 2,
    serviceTimeType: { id: service.timeType },
    serviceAddressMode: { id: households ? 2 : 1 },
    serviceMultipContact: { id: service.contactMode },
    IsNeedCheckContactPickUpFee: Boolean(service.pickupFee),
    CityAreaList: coveredAreas(service),
    ServiceOpenCommunity: (households?.only ?? []).map((ComId) => ({ ComId })),
    ServiceRemoveCommunity: [],
    MinimumSpendSetting: service.minimumSpend ? { Dollar: service.minimumSpend } : null,
    PaymentTypeWithPaymentTiming: paymentOptionsOf(service),
    DiscountCodeSetting: { IsCanUseEnterpriseCoin: takesEnterpriseCoins(service) },
    InvoiceSetting: { InvoiceResponsibilityId: service.hasSupplierInvoice ? 2 : 1 },
    RetainSetting: { ServiceIsRetain: Boolean(winBack), GiftGuid: winBack?.gift ?? null },
    ProcessTimes: service.responseDays ? [{ Type: 'SlowestResponse', Seconds: service.responseDays * 86_400 }] : [],
    CanUploadImage: Boolean(service.photos),
    ImageIsRequired: Boolean(service.photos?.isRequired),
    UploadNote: service.photos?.note ?? null,
    Statistics: { SameSubcategoryOrderCount: service.orders },
    RecommendedSellingPrice: service.price,
    working_note:
      service.timeType === 9 ? null : `${service.timeNote ?? '國定假日照常服務。'}\n實際抵達時間，會在前一天與您確認。`,
    warning_note: service.timeType === 9 ? null : '如需改期，請於 24 小時前告知。',
    OverviewDescription: `<p>${service.summary}。</p>`,
    content: `${list('ul', service.points)}<p><img src="${fileUrl(picturePath(drawing, 'banner'))}" width="560" height="220" alt="${service.title}"></p><p><strong>服務流程</strong></p>${list('ol', steps(service))}`,
    price_plan: pricePlan(service),
    note:
      question('可以取消或改期嗎？', '服務或出貨前 24 小時可免費取消。訂單頁沒有取消按鈕時，請聯絡客服。') +
      question('會開立發票嗎？', '會。訂單完成後開立電子發票，可存入載具或填寫統一編號。') +
      question('不滿意怎麼辦？', `請在 48 小時內告訴我們，客服會協助處理。詳見${help}。`),
    service_ratings: '<p>這是新上架的服務，歡迎成為第一位留下評價的住戶。</p>',
    terms_content: `${terms}<p>其他規定請見${help}。</p>`,
  }
}
