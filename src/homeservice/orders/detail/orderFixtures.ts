/*
 * Builds complete order records for unit tests from a few overrides. `orderRecords` lays the parts
 * of a sample over its defaults and casts the result, so the type checker doesn't report fields
 * that the defaults leave out. A test that depends on such a field has to supply it.
 */
import type { OrderDetail } from '@/backend/records/orders'
import type { Service } from '@/backend/records/services'
import { noServicePhotos } from '../servicePhotos'
import type { OrderRecords } from './records'

// Builders for unit tests.

interface Sample extends Partial<Omit<OrderRecords, 'orderDetailData' | 'introData'>> {
  /**
   * These three are merged into the default record of the same kind; the other fields of a sample
   * replace a top-level record whole.
   */
  order?: Partial<OrderDetail['CustomerOrders']>
  detail?: Partial<Omit<OrderDetail, 'CustomerOrders'>>
  service?: Partial<Service>
}

export const unpaid = { Id: 1, Name: '未付款', CanPay: true, HasFullPayment: false }
export const paid = { Id: 2, Name: '已付款', CanPay: false, HasFullPayment: true }

export const paymentWay = (PaymentTypeId: number, PaymentTiming = 'AfterOrderEstablished') => ({
  OrderPaymentOptions: [
    { PaymentTypeId, PaymentTypeName: '', MinimumOrderAmountOfEnablePaymentType: 0, PaymentTiming },
  ],
})

/** A paid visit in stage 1. */
export function orderRecords({ order, detail, service, ...more }: Sample = {}): OrderRecords {
  // The merge is shallow: `{ PaymentStatus: unpaid }` replaces the whole status, while stage 1 and
  // the other defaults stay.
  const CustomerOrders = {
    process_id: 1,
    ServiceTypeId: 100,
    supplier_id: 1,
    service_time_type_id: 1,
    IsProductModeOrder: false,
    PaymentStatus: paid,
    PaymentSetting: paymentWay(1),
    ...order,
  }
  // `more` is spread last, so a sample can also override the photos and the empty lists.
  return {
    orderId: '1',
    orderDetailData: { CustomerOrders, ...detail } as OrderDetail,
    introData: { is_check: 1, is_app: true, type_parent: 1, ProcessTimes: [], ...service } as unknown as Service,
    pickUpStatus: null,
    logistics: null,
    multiplePackageList: [],
    packageProgressOverview: [],
    laundryProgressOverview: [],
    laundryProgressData: [],
    orderScore: null,
    asksForNps: null,
    ...noServicePhotos,
    orderStatus: [],
    acceptanceFormList: [],
    orderQuotation: null,
    codes: null,
    hasRecommendOffer: false,
    hasRecommendOfferBonus: false,
    ...more,
  } as OrderRecords
}
