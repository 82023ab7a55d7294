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
    ...notPlayed(
      undefined,
      `GET /v2/Order/CheckHasWriteOffData
      GET /Order/GetLogistics
      GET /Laundry/GetReceiveTimeOption`,
    ),
    ...notPlayed(
      'DeviceToken',
      `GET /Order/GetAppointedStoreData
      POST /v2/ProductModeOrder/{OrderId}/RetryPaidEvent
      GET /Payment/TappayAlertRecord/CheckIsOpen
      POST /CodeDiscount/GetAndExchangeIntegrateDiscountCode
      GET /v2/Order/GetOrderInfo
      GET /v2/Order/GetOrderDetailsInfo
      GET /Order/GetOrderStatus
      PUT /v2/Order/IntegrationCancelOrder
      POST /Order/UpdateOrderNoteByConsumer
      POST /Order/UpdateOrderInvoiceByConsumer
      POST /Order/UpdateOrderImgByConsumer
      POST /Order/DeleteOrderImgByConsumer
      GET /v2/Order/{orderId}/Quotation/Last
      POST /v2/Order/{orderId}/Quotation/{quotationId}/Accept
      POST /v2/Order/{orderId}/Quotation/{quotationId}/Reject
      GET /v1/Order/{orderSn}/SerialNumbers
      POST /v1/Order/{orderSn}/SerialNumber/{serialNumberId}
      POST /Order/UpdateOrderCompletedOrderIsRead
      GET /Order/GetOrderScore
      GET /Order/GetScoreTag
      POST /Order/SetOrderScoreByTagAndPicture
      GET /Order/CheckOrderHasFullScoreAndRandomNPS
      POST /Order/UpdateOrderNpsScore
      GET /Order/GetOrderScorePicture
      GET /v2/OrderSendJob/OrderMatchResult
      POST /v2/OrderSendJob/AcceptOrderMatchResult
      POST /v2/OrderSendJob/RejectOrderMatchResult
      GET /v2/OrderSendJob/GetOrderAcceptanceByOrderId
      GET /v2/OrderSendJob/GetAcceptanceDetailByOrderAcceptanceId
      GET /OrderSendJob/PictureStructureV2/Order/{OrderId}/Images
      GET /OrderSendJob/Service/{serviceId}/ServicePictureTemplate
      GET /Vendor/Info
      GET /Vendor/{authorizationSupplierId}/Evaluations
      GET /v2/Order/GetTCatLogistics
      GET /Order/GetTCatOrderContactSummaryUserView
      POST /v2/KTJ/KTJPickUpRequest
      GET /KTJ/GetKTJPickUpStatus
      GET /KTJ/GetOrderLogisticDetail
      POST /v2/KTJ/TCatPickUpRequest
      POST /Laundry/NoticeSupplier
      GET /Laundry/GetOrderLaundryDetailStatusProgressBar`,
    ),
  ],
}
