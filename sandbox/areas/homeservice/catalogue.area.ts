/*
 * Serves the catalogue of services, their introductions, reviews and redirections, and the state
 * of the carriers. The catalogue is built for a region on each request: services are filtered
 * once, then sorted into a list of highlights and one list per main category. Other handlers start
 * from a single service, found by its id. Which carriers are down is kept by world, set by the
 * action and read by the health checks.
 */
import type { ServiceCategory, ServiceEntry } from '../../../src/backend/records/services.ts'
import { defineData, type Area, type Sample } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { site } from '../../site.ts'
import { picturePath, servicePictures } from '../../world/servicePictures.ts'
import { findService, serviceCategories, services, serviceTypes, type SampleService } from '../../world/services.ts'
import { serviceDetail } from './serviceDetail.ts'
import { reviewsOf, scoresOf } from './serviceRatings.ts'

/** The main categories that a region lacks. Regions that aren't listed have no catalogue. */
const missingByRegion: Record<number, number[] | undefined> = { 37: [], 32: [], 28: [5], 64: [6] }
/**
 * These services appear twice, here and under their own category. They still have to pass the
 * filters, so a region that lacks a category lacks its highlights too.
 */
const highlighted = [101, 103, 201, 301, 302]

/**
 * Holds the carriers under maintenance. The names must be the same in the health checks and in the
 * action's options, or the switch has no effect on the check.
 */
const carriersDownIn = defineData(() => new Set<string>())

/**
 * Turns a service into the form that the app lists. The tag for popular ones needs more than 5000
 * orders, so exactly 5000 doesn't earn it. A service priced by quotation isn't marked as having a
 * promotion, even if it has one. Service 204 has no image, which gives the app a null to deal
 * with.
 */
function entryOf(service: SampleService, { fileUrl }: Request): ServiceEntry {
  return {
    serviceId: service.id,
    serviceTitle: service.title,
    serviceDesc: service.summary,
    imageFile: service.id === 204 ? null : [fileUrl(picturePath(service.drawing))],
    Tags: [
      ...(service.orders > 5000 ? [{ IconName: 'fire', TagName: '人氣' }] : []),
      ...(service.households ? [{ IconName: 'community', TagName: '管理室代收' }] : []),
    ],
    has_promotion: Boolean(service.hasPromotion && !service.isQuotation),
    typeId: service.type,
    typeName: serviceTypes[service.type].name,
    iconName: serviceTypes[service.type].icon,
  }
}

function catalogue(request: Request): ServiceCategory[] {
  // A region that is absent or 0 counts as 28. Region 37 has an empty list, which is truthy, so it
  // gets the full catalogue, while 99 isn't in the table and gets no categories.
  const missing = missingByRegion[request.number('RegionId') || 28]
  if (!missing) return []
  // Closed and hidden services are dropped here, before the sorting, so neither the highlights nor
  // the categories can show them.
  const offered = services.filter((each) => !each.isClosed && !each.isHiddenInApp && !missing.includes(each.category))
  // Picks from the services on offer by the given test and keeps their order.
  const entries = (belongs: (service: SampleService) => boolean) =>
    offered.filter(belongs).map((service) => entryOf(service, request))
  // The highlights come first, under an id of their own that no service's category has to match. A
  // category that the region offers is listed even if none of its services are left, with an empty
  // Main.
  return [
    { typeParent: -999, mainTypeName: '分類精選', bannerUrl: '', Main: entries(({ id }) => highlighted.includes(id)) },
    ...serviceCategories
      .filter(({ id }) => !missing.includes(id))
      .map(({ id, name, banner }) => ({
        typeParent: id,
        mainTypeName: name,
        bannerUrl: banner ? request.fileUrl(picturePath(banner, 'banner')) : '',
        Main: entries(({ category }) => category === id),
      })),
  ]
}

function statistic({ number }: Request) {
  const scores = reviewsOf(findService(number('serviceId'))).map(([, score]) => score)
  // Dividing by at least 1 gives a service without reviews an average of 0 instead of NaN.
  const average = scores.reduce((sum, score) => sum + score, 0) / (scores.length || 1)
  // Scores of 5, 4 and 4 average 4.333, which is sent as 4.3. toFixed returns text, so it is
  // turned back into a number, and 5.0 becomes 5.
  return { SameSubcategory: { AverageScore: Number(average.toFixed(1)), Count: scores.length } }
}

/**
 * Makes the route that tells whether one carrier is working. It answers with no data when the
 * carrier is up and refuses when it is in the set.
 */
const healthCheck = (path: string, carrier: string): Route => ({
  method: 'POST',
  path,
  answer({ world }) {
    if (carriersDownIn(world).has(carrier)) throw new Refusal(500000, '物流系統維護中')
  },
})

/**
 * The literal type is kept, so that routes can share or extend this query and still have it
 * checked as a field type.
 */
const query = { service_id: 'number' } as const
/**
 * The outside hosts show the same page and differ only in the title.
 */
const outsideSite = (title: string) => site(`${import.meta.dirname}/../../sites/visit.html`, title)

/** The gift is offered on leaving the option page, once an item has been added. */
const leavingGift = (gift: string, prepare: string): Sample => ({
  title: `挽留：加入品項後返回，${gift}`,
  address: '/service/serviceOption/',
  as: 'yijun',
  view: 'serviceScreen',
  prepare,
})

export default {
  title: '到府服務：分類與介紹',
  files: servicePictures,
  hosts: {
    line: outsideSite('加入好友'),
    forms: outsideSite('線上表單'),
    'outside-forms': outsideSite('外部表單'),
    'partner-shop': outsideSite('安心家電保固'),
  },
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/v2/Main/GetMainByRegionV2',
        query: { RegionId: 'number?', DefaultCommunityId: 'text?', IsApp: 'text' },
        answer: catalogue,
      },
      {
        method: 'GET',
        path: '/v2/Main/GetMainDetail',
        query,
        answer: (request) => serviceDetail(findService(request.number('service_id')), request),
      },
      { method: 'GET', path: '/Main/{serviceId}/Score/Statistic', answer: statistic },
      {
        method: 'GET',
        path: '/v2/Main/GetScores',
        query: { ...query, Offset: 'number', MaxCount: 'number' },
        // Skips first and then limits: an Offset of 10 and a MaxCount of 5 give the reviews at 10
        // to 14. An Offset past the end gives an empty list, which ends the paging.
        answer(request) {
          const scores = scoresOf(findService(request.number('service_id')), request)
          return { scores: scores.slice(request.number('Offset')).slice(0, request.number('MaxCount')) }
        },
      },
      {
        method: 'GET',
        path: '/ServiceRedirection/GetList',
        query,
        answer({ number, header }) {
          const { redirection } = findService(number('service_id'))
          // A path that starts with a slash is put on the host that the request came in on. Other
          // addresses pass unchanged, and a service without a redirection gives null.
          return redirection ? { uri: redirection.replace(/^\//, `http://${header('host')}/`) } : null
        },
      },
      {
        method: 'GET',
        path: '/v2/Main/GetServiceIdByProcessMode',
        query: { ServiceProcessMode: 'list?' },
        // The value may be one mode or a list, and flat makes a list of either. Services without a
        // mode are dropped first, so a request that names no mode matches nothing.
        answer: ({ value }) =>
          services
            .filter(({ processMode }) => processMode && [value('ServiceProcessMode')].flat().includes(processMode))
            .map(({ id, title, processMode }) => ({
              ServiceMainProcessModeServiceId: id,
              ServiceProcessModeName: processMode,
              ServiceTitle: title,
            })),
      },
      {
        method: 'GET',
        path: '/RecommendOffer/GetRecommendOfferDataByServiceId',
        scheme: 'DeviceToken',
        query: { ServiceId: 'number' },
        // The offer is a list of one or none, so a service without it gets an empty list and not
        // null.
        answer: ({ number }) => (findService(number('ServiceId')).hasReferralOffer ? [{ RecommendBonus: 100 }] : []),
      },
      healthCheck('/KTJ/KTJHealthyCheck', 'KTJLogistic'),
      healthCheck('/v2/KTJ/TCatHealthyCheck', 'TCatLogistic'),
    ],
  },
  actions: {
    toggleCarrier: {
      title: '物流商開始／結束系統維護',
      inputs: {
        carrier: {
          label: '物流商',
          initial: 'KTJLogistic',
          // The values are the names that the health checks look for, while the labels are only
          // shown.
          options: () => [
            { value: 'KTJLogistic', label: '嘉里快遞' },
            { value: 'TCatLogistic', label: '黑貓宅急便' },
          ],
        },
      },
      run({ world, text }) {
        // Deleting returns true only if the carrier was in the set, so this one call both tests
        // for maintenance and ends it. Otherwise the carrier is added below.
        if (carriersDownIn(world).delete(text('carrier'))) return '物流商已恢復服務'
        carriersDownIn(world).add(text('carrier'))
        return '物流商正在維護系統'
      },
    },
  },
  samples: [
    { title: '全部分類', address: '/service/serviceCgyList/', as: 'yijun' },
    { title: '全部分類：指定分類', address: '/service/serviceCgyList/227/37', as: 'yijun' },
    { title: '全部分類：訪客，依所在位置', address: '/service/serviceCgyList/1', as: 'visitor' },
    { title: '全部分類：此區沒有這個分類', address: '/service/serviceCgyList/5/28', as: 'yijun' },
    { title: '全部分類：此區無服務', address: '/service/serviceCgyList/0/99', as: 'yijun' },
    { title: '選擇寄件服務商', address: '/service/serviceMode/logistics', as: 'yijun' },
    { title: '服務介紹：評價、諮詢與挽留', address: '/service/serviceIntro/101', as: 'yijun' },
    { title: '服務介紹：沒有評價', address: '/service/serviceIntro/102', as: 'visitor' },
    { title: '服務介紹：多件優惠', address: '/service/serviceIntro/201', as: 'yijun' },
    { title: '服務介紹：社區不在服務範圍', address: '/service/serviceIntro/302', as: 'guanting' },
    { title: '服務介紹：優惠券不適用於此社區', address: '/service/serviceIntro/302?isFromTicket=true', as: 'guanting' },
    { title: '服務介紹：諮詢單尚未結束', address: '/service/serviceIntro/403', as: 'yijun' },
    { title: '服務介紹：諮詢已有聊天室', address: '/service/serviceIntro/401', as: 'yijun' },
    { title: '服務介紹：諮詢的聊天室建立失敗', address: '/service/serviceIntro/401', as: 'guanting' },
    { title: '服務介紹：諮詢單異常', address: '/service/serviceIntro/401', as: 'jiahao' },
    { title: '服務介紹：寄件', address: '/service/serviceIntro/501', as: 'yijun' },
    { title: '服務介紹：無法分享與收藏', address: '/service/serviceIntro/603', as: 'yijun' },
    { title: '服務介紹：前往叫車', address: '/service/serviceIntro/702', as: 'yijun' },
    { title: '服務介紹：前往表單', address: '/service/serviceIntro/703', as: 'yijun' },
    { title: '服務介紹：前往自家表單', address: '/service/serviceIntro/705', as: 'yijun' },
    { title: '服務介紹：前往交流廳', address: '/service/serviceIntro/706', as: 'yijun' },
    { title: '服務介紹：特約店家', address: '/service/serviceIntro/704', as: 'yijun' },
    { title: '服務介紹：已下架', address: '/service/serviceIntro/404', as: 'yijun', leavesPage: true },
    leavingGift('送點數', 'orderHousework'),
    leavingGift('銘謝惠顧', 'orderHerbs'),
    leavingGift('禮物需要新版 App', 'orderPetSitting'),
    { title: '挽留：訪客領禮物', address: '/service/serviceIntro/101', as: 'visitor', prepare: 'openWinBackGift' },
  ],
} satisfies Area
