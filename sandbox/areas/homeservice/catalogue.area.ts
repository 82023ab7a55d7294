import type { ServiceCategory, ServiceEntry } from '../../../src/backend/records/services.ts'
import { defineData, type Area } from '../../area.ts'
import { Refusal, type Request, type Route } from '../../endpoint.ts'
import { site } from '../../site.ts'
import { picturePath, servicePictures } from '../../world/servicePictures.ts'
import { findService, serviceCategories, services, serviceTypes, type SampleService } from '../../world/services.ts'
import { serviceDetail } from './serviceDetail.ts'
import { reviewsOf, scoresOf } from './serviceRatings.ts'

/** The main categories that a region lacks. Regions that aren't listed have no catalogue. */
const missingByRegion: Record<number, number[] | undefined> = { 37: [], 28: [5], 64: [6] }
const highlighted = [101, 103, 201, 301, 302]

const carriersDownIn = defineData(() => new Set<string>())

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
  const missing = missingByRegion[request.number('RegionId') || 28]
  if (!missing) return []
  const offered = services.filter((each) => !each.isClosed && !each.isHiddenInApp && !missing.includes(each.category))
  const entries = (belongs: (service: SampleService) => boolean) =>
    offered.filter(belongs).map((service) => entryOf(service, request))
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
  const average = scores.reduce((sum, score) => sum + score, 0) / (scores.length || 1)
  return { SameSubcategory: { AverageScore: Number(average.toFixed(1)), Count: scores.length } }
}

const healthCheck = (path: string, carrier: string): Route => ({
  method: 'POST',
  path,
  answer({ world }) {
    if (carriersDownIn(world).has(carrier)) throw new Refusal(500000, '物流系統維護中')
  },
})

const query = { service_id: 'number' } as const
const outsideSite = (title: string) => site(`${import.meta.dirname}/partner.html`, title)

export default {
  title: '到府服務：分類與介紹',
  files: servicePictures,
  hosts: { line: outsideSite('加入好友'), forms: outsideSite('線上表單'), 'partner-shop': outsideSite('安心家電保固') },
  routes: {
    ecommerce: [
      {
        method: 'GET',
        path: '/v2/Main/GetMainByRegionV2',
        query: { RegionId: 'number?', DefaultCommunityId: 'text?', IsApp: 'flag' },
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
          return redirection ? { uri: redirection.replace(/^\//, `http://${header('host')}/`) } : null
        },
      },
      {
        method: 'GET',
        path: '/v2/Main/GetServiceIdByProcessMode',
        query: { ServiceProcessMode: 'list?' },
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
          options: () => [
            { value: 'KTJLogistic', label: '嘉里快遞' },
            { value: 'TCatLogistic', label: '黑貓宅急便' },
          ],
        },
      },
      run({ world, text }) {
        if (carriersDownIn(world).delete(text('carrier'))) return '物流商已恢復服務'
        carriersDownIn(world).add(text('carrier'))
        return '物流商正在維護系統'
      },
    },
  },
  samples: [],
} satisfies Area
