/*
 * Turns the state of a checkout into the bodies of the order requests. buildOrderRequest makes the
 * common body. tCatOrderRequest rearranges that body for a parcel, and guestOrderRequest wraps it
 * with the proof of the phone number, the device and the guest's coin codes. Nothing is sent here,
 * and the checkout isn't changed, so a body can be built anew for each attempt.
 */
import { listOf } from '@/base/data'
import { formatDate } from '@/base/dates'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import type { GuestOrderRequest, OrderRequest, TCatOrderRequest } from '@/backend/records/orderRequest'
import { useAppStore } from '@/backend/store/appStore'
import { getDeviceInfo } from '@/device/deviceInfo'
import { discountFields, guestEnterpriseCodes } from '../../discounts/couponData'
import { isVendorConsultation, timeTypeOf } from '../../serviceRecord'
import type { Checkout } from '../checkoutState'

const dateTime = (value: string) => formatDate(value, 'YYYY-MM-DD HH:mm:ss')

/**
 * A service without a booked time has no order_reservation, and the field stays undefined. An end
 * is optional even when there is a start. The weekday is passed on for time type 10 alone, so a
 * leftover choice can't reach another kind of service.
 */
function bookedTime({ introData, orderData, composition }: Checkout) {
  const times = composition.order_reservation
  return {
    reservation: orderData.reservation ?? 0,
    reservation_datetime: dateTime(composition.reservation_datetime),
    order_reservation: times && {
      start_time: dateTime(times.start_time),
      due_time: times.due_time && dateTime(times.due_time),
    },
    ReservationWeekendId: timeTypeOf(introData) === 10 ? orderData.weekdayReservation : undefined,
  }
}

/**
 * Sends the whole list of offered options and marks the chosen one, comparing by PaymentTypeId. If
 * nothing was chosen, no option with an id is marked.
 */
const paymentSetting = ({ introData, paymentSelectObject, platformIssuesInvoice }: Checkout) => ({
  HarvoInvoiceResponsibility: platformIssuesInvoice,
  OrderPaymentOptions: listOf(introData.PaymentTypeWithPaymentTiming).map((option) => ({
    PaymentTypeId: option.PaymentTypeId,
    PaymentTypeName: option.PaymentTypeName,
    MinimumOrderAmountOfEnablePaymentType: option.MinimumOrderAmountOfEnablePaymentType,
    PaymentTiming: option.PaymentTimingName,
    CustomerChooseThisPaymentType: option.PaymentTypeId === paymentSelectObject?.PaymentTypeId,
  })),
})

/**
 * Undefined, an empty string and 0 all give undefined, and JSON then drops the field. That is how
 * setting platformConsultationId to 0 after a refusal removes it from the next order, while '12'
 * is sent as 12.
 */
const numberOf = (id?: string | number) => (id ? Number(id) : undefined)

export function buildOrderRequest(checkout: Checkout): OrderRequest {
  const { introData, orderData, orderConfirmData, composition } = checkout
  const { version, defaultCommunity } = useAppStore()
  // The code is taken out of the discount fields because it is sent with a vendor consultation
  // too, whereas the coupon and the points are left out there.
  const { DiscountCode, ...couponAndPoints } = discountFields(checkout.discounts.serviceCouponData, introData.type_id)
  // Promotions chosen earlier are ignored if the service has none now.
  const promotions = introData.has_promotion ? listOf(orderData.optionData?.selectedPromotionData) : []
  const { channel, note, referrer } = orderConfirmData
  return {
    finalOrderData: checkout.isHouseholdMode ? null : checkout.receiver,
    service_id: introData.service_id,
    note: note.trim(),
    referrer: checkout.referrerShow ? referrer : '',
    channel: { channel_type_id: Number(channel.channel_type_id), other: channel.other },
    DiscountCode,
    order_contacts: composition.order_contacts,
    promotion_id_list: promotions.map(({ PromotionId }) => PromotionId),
    CreateOrderVersion: version,
    IsContactPickUp: checkout.showContactFeeInOptionList,
    ...checkout.serviceContact,
    ...bookedTime(checkout),
    ...checkout.invoiceFields,
    details: [...composition.details, ...checkout.feeLines],
    optionDetails: composition.optionDetails,
    qaList: composition.qaList,
    OrderSend: {
      ContactFlag: checkout.contactFlag || checkout.contactService,
      ItemCode: orderData.packageType?.Code,
      ...orderData.farAddData,
    },
    ...(!isVendorConsultation(introData) && couponAndPoints),
    account_com_id: numberOf(defaultCommunity?.id),
    service_com_id: numberOf(checkout.selectedCom?.Id),
    platform_consultation_id: numberOf(orderData.platformConsultationId),
    PaymentSetting: paymentSetting(checkout),
  }
}

/** T-Cat orders carry their lines with the recipient. Throws if there is none. */
export function tCatOrderRequest(order: OrderRequest): TCatOrderRequest {
  const { order_contacts, details, ...rest } = order
  // Fields set to undefined disappear when the body is turned into JSON, so the request has
  // neither promotion_id_list nor qaList.
  const common = { ...rest, promotion_id_list: undefined, qaList: undefined }
  // Only the first contact is used, which agrees with MultiContact being false below.
  const OrderContact = order_contacts?.[0]
  if (!OrderContact) throw new Error('The parcel has no recipient')
  const { OutlyingIsland, FarSend, SendDays, ItemCode } = order.OrderSend
  const OrderContactSend = { OutlyingIsland, FarSend, SendDays, ItemCode }
  return {
    ...common,
    OrderSend: { ...order.OrderSend, MultiContact: false },
    OrderContactOrderDetails: [{ VirtualId: 0, OrderContact, OrderContactSend, OrderDetails: details }],
  }
}

export async function guestOrderRequest(checkout: Checkout): Promise<GuestOrderRequest> {
  // Checked before anything else, so a guest without a verified phone number causes a rejection
  // and no request.
  const proof = useAppStore().guestPurchase.createGuestAccountData
  if (!proof) throw new Error("The guest's phone is not verified")
  // A birthday such as '0001-01-01 00:00:00' stands for none and is sent as an empty string. Other
  // values go out unchanged.
  const { Name, Gender, Birthday } = checkout.buyer
  const { platform, model, uuid } = await getDeviceInfo()
  const CommunityUserCode = $getLocalStorageControl('AuthorizationToken')
  return {
    Order: buildOrderRequest(checkout),
    CreateGuestAccount: { ...proof, Name, Gender, Birthday: Birthday.startsWith('0001-01-01') ? '' : Birthday },
    DeviceInfo: { CommunityUserCode, Device: platform, Model: model, UUID: uuid },
    GuestDiscountInfo: { EnterpriseCodes: guestEnterpriseCodes(checkout.discounts.serviceCouponData) },
  }
}
