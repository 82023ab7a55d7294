import { successAnswer } from '../codes.ts'
import { notPlayed, type Host, type Request } from '../endpoint.ts'
import { areaRegions, cityRegions } from '../world/places.ts'

function checkGuestCode({ codes, text }: Request) {
  const result = codes.check(text('Jwt'), '快速登入', text('Code'))
  if (result.outcome !== 'right') return successAnswer(result)
  codes.pass(result.phone, result.phone, text('Code'))
  return { ...successAnswer(result), VerificationCode: codes.pass('訪客訂購', result.phone) }
}

/** The region of the community that is nearest. */
function findRegion({ world, number }: Request) {
  const distance = ({ latitude, longitude }: { latitude: number; longitude: number }) =>
    Math.hypot(latitude - number('lat'), longitude - number('lng'))
  const [nearest] = [...world.communities].sort((a, b) => distance(a) - distance(b))
  return { AreaId: nearest?.areaRegionId }
}

/** The back end of the storefront. */
export const ecommerce: Host = {
  base: '/api',
  routes: [
    {
      method: 'POST',
      path: '/Verification/SendSMSAuthenticateForGuest',
      body: { Phone: 'text' },
      answer: ({ codes, text }) => ({ Jwt: codes.send(text('Phone'), '快速登入') }),
    },
    {
      method: 'POST',
      path: '/Verification/SMSAuthenticateForGuest',
      body: { Code: 'text', Jwt: 'text', Phone: 'text', Source: 'text' },
      answer: checkGuestCode,
    },
    { method: 'GET', path: '/Regions/GetCityList', answer: () => cityRegions },
    {
      method: 'GET',
      path: '/Regions/GetAreaList',
      query: { region_id: 'number' },
      answer: ({ number }) => areaRegions.filter(({ city }) => city === number('region_id')),
    },
    {
      method: 'GET',
      path: '/Regions/GetCityByCoordinate',
      scheme: 'DeviceToken',
      query: { lat: 'number', lng: 'number' },
      answer: findRegion,
    },
    ...notPlayed(undefined, `GET /ChatRoom/Consumer/Template`),
    ...notPlayed(
      'DeviceToken',
      `POST /CodeDiscount/GetAndExchangeIntegrateDiscountCode
      GET /v2/ChatRoom/LastOrderInfo/{roomId}
      GET /v2/ChatRoom/LastOrderDetail/{roomId}
      GET /v2/ChatRoom/ServiceTimes/{serviceId}
      POST /ChatRoom/SendMessage
      POST /ChatRoom/SendFile
      POST /v2/ChatRoom/CloseConsultation
      GET /v2/Consultation/GetOrders
      GET /v2/Consultation/GetOrderDetail/{orderId}
      GET /Consultation/GetOrderScore/{orderId}
      POST /Consultation/SetOrderScore
      POST /v2/Consultation/SetConsultationOrderByVendor
      GET /Consultation/Service/{serviceId}/ChatRoom
      POST /v2/PlatformConsultationChatRoom/ClosePlatformConsultation
      GET /v2/PlatformConsultationChatRoom/GetRoomLastPlatformConsultationDetail
      GET /PlatformConsultationChatRoom/GetConsumerTemplate
      POST /v2/PlatformConsultationChatRoom/SendMessage
      POST /v2/PlatformConsultationChatRoom/SendImage
      POST /v2/PlatformConsultationChatRoom/ReplyPlatformConsultationQuestion`,
    ),
  ],
}
