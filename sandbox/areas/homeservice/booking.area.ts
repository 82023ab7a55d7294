/*
 * Answers what the app asks between choosing a service and naming the recipient: options,
 * promotions, working days, opening times, delivery and package types. Most handlers find the
 * service by its id and leave the work to the modules for offers, calendar and delivery. The only
 * state kept here is the switch for short hours, which the action flips and the opening times
 * read. The seed gives one member usual recipients, and the samples open each page with an order
 * already prepared.
 */
import { defineData, type Area, type Sample } from '../../area.ts'
import { Refusal, type Route } from '../../endpoint.ts'
import { findService } from '../../world/services.ts'
import { findDelivery, findPostalCode, unknownStreet } from './delivery.ts'
import { openTimesOf, workingDaysFrom } from './serviceCalendar.ts'
import { currentOptions, currentPromotions } from './offers.ts'
import { consultationQuestions } from './serviceOptions.ts'

/**
 * Kept by world, and off until the action is run.
 */
const settings = defineData(() => ({ hasShortHours: false }))

/** The last of a carrier's package types is no longer valid. */
const packageTypes = (path: string, prefix: string, names: string[]): Route => ({
  method: 'POST',
  path,
  scheme: 'DeviceToken',
  // Codes count from 1 after the prefix, so six names under K0 give K01 to K06, of which K06 is
  // marked invalid. A name put in the middle would move the later codes.
  answer: () =>
    names.map((Description, index) => ({
      Code: `${prefix}${index + 1}`,
      Description,
      IsValid: index < names.length - 1,
    })),
})

/**
 * The postal code is looked up from the full address, so it can't disagree with the other fields.
 * If none is found, it is an empty string.
 */
const contact = (Name: string, Phone: string, City: string, Area: string, Address: string) => ({
  Name,
  Phone,
  PostNumber: findPostalCode(City + Area + Address) ?? '',
  City,
  Area,
  Address,
})

/**
 * Takes the page's address first and returns a maker of samples for that page. The extra fields
 * are spread last, so a sample can replace the usual member, as those for visitors do.
 */
const step =
  (address: string) =>
  (title: string, prepare: string, more: Partial<Sample> = {}): Sample => ({
    title,
    address,
    prepare,
    as: 'yijun',
    view: 'serviceScreen',
    ...more,
  })
/**
 * The same prepared order can serve several pages: orderCleaning opens both the options and the
 * booking.
 */
const options = step('/service/serviceOption/')
const booking = step('/service/serviceBooking/')
const recipient = step('/service/serviceContact/')

export default {
  title: '到府服務：選項、時間與收件人',
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/Main/GetGroupDetailByHasPromotionTag',
        query: { id: 'number' },
        answer: (request) => ({
          service_detail: [{ category: currentOptions(request, findService(request.number('id'))) }],
        }),
      },
      {
        method: 'GET',
        path: '/Main/GetPlatformConsultationQuestionInfo',
        query: { ServiceId: 'number' },
        // The questions don't depend on the service. Its id is looked up, but the result isn't
        // used.
        answer({ number }) {
          findService(number('ServiceId'))
          return { questionInfo: consultationQuestions() }
        },
      },
      {
        method: 'GET',
        path: '/Promotion/GetPromotionDataByServiceId',
        query: { service_id: 'number' },
        // A closed service is refused with an error, which the app can tell from a service whose
        // list of promotions is empty.
        answer({ world, number }) {
          const service = findService(number('service_id'))
          if (service.isClosed) throw new Refusal(400002, '這項服務沒有優惠活動')
          return { PromotionDataList: currentPromotions(world, service) }
        },
      },
      {
        method: 'GET',
        path: '/v2/ServiceCustomDates/Get30WorkingDays',
        query: { ServiceId: 'number', Date: 'text' },
        // The days follow from the given date alone. As with the questions, the service is looked
        // up but has no effect on the list.
        answer({ number, text }) {
          findService(number('ServiceId'))
          return workingDaysFrom(text('Date'))
        },
      },
      {
        method: 'GET',
        path: '/v2/Main/GetServiceTimes',
        scheme: 'DeviceToken',
        query: { serviceId: 'number' },
        // The switch is read on each request, so running the action changes the next answer
        // without a restart.
        answer: ({ world, number }) => openTimesOf(findService(number('serviceId')), settings(world).hasShortHours),
      },
      {
        method: 'GET',
        path: '/Main/GetRegionFarSend',
        scheme: 'DeviceToken',
        query: { ServiceId: 'number', PostalCode: 'text', PriceOptionIds: 'list?', ServiceProcessMode: 'text' },
        answer: findDelivery,
      },
      packageTypes('/v2/Order/GetKTJItemCode', 'K0', ['文件', '衣物', '常溫食品', '生活用品', '3C 產品', '冷藏食品']),
      packageTypes('/v2/Order/GetTCatItemCode', '000', [
        '一般食品',
        '名特產與甜點',
        '書籍與文件',
        '服飾配件',
        '其他',
        '活體植物',
      ]),
    ],
    'open-data': [
      {
        method: 'GET',
        path: '/find',
        query: { address: 'text' },
        bare: true,
        // Uses the same lookup as the seeded contacts and the checkout, so an address gets the
        // same code wherever it is entered.
        answer: ({ text }) => ({ result: findPostalCode(text('address')) }),
      },
    ],
  },
  // Replaces the member's usual recipients with one ordinary address and three that cover the
  // surcharges named in the codes below: an island, a remote area, and both at once. If the member
  // isn't among the people, nothing is changed.
  seed({ people }) {
    const yijun = people.find(({ id }) => id === 'yijun')
    if (!yijun) return
    yijun.account.frequentlyUsed.EC_OrderContacts = [
      contact('林志遠', '0922135790', '臺南市', '中西區', '府前路一段58號3樓'),
      contact('陳秀琴', '069271234', '澎湖縣', '馬公市', '中正路36號'),
      contact('高雅筑', '0933246801', '嘉義縣', '阿里山鄉', '樂野村12號'),
      contact('吳海生', '0955864213', '臺東縣', '綠島鄉', '南寮村150號'),
    ]
  },
  // The text for an address without a postal code comes from the delivery module, so the hint and
  // the lookup share one value.
  codes: () => [
    { code: '澎湖縣馬公市', about: '寄件的收件地址：離島加價' },
    { code: '嘉義縣阿里山鄉', about: '寄件的收件地址：偏遠地區加價' },
    { code: '臺東縣綠島鄉', about: '寄件的收件地址：離島與偏遠都加價' },
    { code: '金門縣烏坵鄉', about: '寄件的收件地址：不在配送範圍' },
    { code: unknownStreet, about: '寄件的收件地址：查不到五碼郵遞區號' },
  ],
  actions: {
    toggleShortHours: {
      title: '縮短或恢復服務時間',
      run({ world }) {
        // The assignment yields the new value, so the message tells the state after the switch.
        // The first run turns short hours on.
        const isShort = (settings(world).hasShortHours = !settings(world).hasShortHours)
        return isShort ? '每天只營業十分鐘，選整點或半點的服務沒有時段可約。' : '服務時間恢復了。'
      },
    },
  },
  samples: [
    options('服務選項：品項、單選、複選與備註，離開時送禮', 'orderCleaning'),
    options('服務選項：訪客', 'orderCleaning', { as: 'visitor' }),
    options('服務選項：商品規格與多件優惠', 'orderTowels'),
    options('服務選項：最低消費', 'orderKitchenCleaning'),
    options('服務選項：估價服務', 'orderRepair'),
    options('服務選項：寄件', 'orderParcelById'),
    options('服務選項：再買一次，項目有異動', 'orderAgain'),
    options('服務選項：平台諮詢的問題', 'askAboutCleaning'),
    options('服務選項：服務已下架', 'orderClosedById', { leavesPage: true }),
    options('服務選項：服務已變更', 'orderRedirectedById', { leavesPage: true }),
    options('服務選項：社區尚未開放', 'orderUncoveredById', { as: 'guanting', leavesPage: true }),
    options('服務選項：還沒開通社區', 'orderParcelById', { as: 'visitor', leavesPage: true }),
    booking('預約時間：日期與時段', 'orderCleaning'),
    booking('預約時間：只選日期', 'orderKitchenCleaning'),
    booking('預約時間：整點開始', 'orderAirConditioner'),
    booking('預約時間：整點起訖，有午休', 'orderHousework'),
    booking('預約時間：每半小時開始', 'orderWasher'),
    booking('預約時間：每半小時起訖，週三公休', 'orderRepair'),
    booking('預約時間：每五分鐘開始，可約當天', 'orderLamp'),
    booking('預約時間：每五分鐘起訖，可約當天', 'orderPetSitting'),
    booking('預約時間：平日或假日', 'orderMattress'),
    recipient('收件人：寄件', 'orderTwoParcels'),
    recipient('收件人：商品，沒有常用收件人', 'orderHerbs', { as: 'zhihao' }),
    recipient('收件人：訪客', 'orderHerbs', { as: 'visitor' }),
  ],
} satisfies Area
