import { ref, type Ref } from 'vue'
import type { City, ServiceCity } from '../records/places'
import type { Service } from '../records/services'
import { memberState, state } from './state'

const noServiceData = { introData: null, orderData: null, orderConfirmData: null, orderDetail: null }

interface ServiceData {
  selectType: string
  introData: Pick<Service, 'service_id'> | null
  orderData: unknown
  orderConfirmData: unknown
  orderDetail: unknown
}

interface FacilityData {
  comId: string | null
  pfId: string | null
  typeData: { dataList: { favor: boolean }[] } | null
}

/** An object field whose setter merges a partial update. */
function record<T extends object>(initial: T): [value: Ref<T>, set: (change: Partial<T>) => void] {
  const field = ref(initial) as Ref<T>
  return [field, (change) => (field.value = { ...field.value, ...change })]
}

/** Data that one page hands to the next. */
export function handOverState() {
  const [serviceData, setServiceData] = record<ServiceData>({ selectType: '', ...noServiceData })
  const [serviceReferral, setServiceReferral] = record<{ referrer: string; channel: string | 0; discount: string }>({
    referrer: '',
    channel: 0,
    discount: '',
  })
  const [serviceCityAreaData, setServiceCityAreaData] = record<{ city: ServiceCity[] | null }>({ city: null })
  const [cityAreaData, setCityAreaData] = state<City[] | null>(null)
  const [tappayAlertSaveTime, setTappayAlertSaveTime] = state<{ time: number | null; isOpen: boolean }>({
    time: null,
    isOpen: false,
  })
  const [tempRatingScore, setTempRatingScore] = state(0)
  const quickAppointment = { date: null, time: null, serviceTimeOptions: null }
  const communityServiceTypeId = null

  const [rulesData, setRulesDataDetailId] = record<{ typeId: string | null; detailId: string | null }>({
    typeId: null,
    detailId: null,
  })
  const [annData, setAnn] = record({ detailId: '', comId: '' })
  const [feedbackData, setFeedbackData] = record({ detailId: '', comId: '' })
  const [storeData, setStoreData] = record({ detailId: '', comId: '' })
  const [resourceData, setResource] = record<{ list: unknown; type: unknown }>({ list: null, type: null })
  const [voteData, setVoteData] = record<{ detail: unknown; tabletName?: string; tabletId?: string }>({ detail: null })
  const [postalData, setPostalData] = record({ tab: 0 })
  const [collectData, setCollectData] = record({ tab: 0 })

  const [facilityData, setFacilityData] = record<FacilityData>({ comId: null, pfId: null, typeData: null })
  const setFacilityFavor = ({ index, favor }: { index: number; favor: boolean }) => {
    const facility = facilityData.value.typeData?.dataList[index]
    if (facility) facility.favor = favor
  }
  const [facilityReservation, setFacilityReservation] = record<{
    comId: string | null
    pfId: string | null
    date: string | null
  }>({ comId: null, pfId: null, date: null })

  const [removeTabletStatus, setRemoveTabletStatus] = state<{ status: 'pending' | 'wait' | 'receive'; token: string }>({
    status: 'pending',
    token: '',
  })
  const [inviteFamilyCommunity, setInviteFamilyCommunity] = state({ name: '', id: '' })
  const [inviteFamilyTablet, setInviteFamilyTablet] = state({ name: '', id: '' })

  const [billDetail, setBillDetail] = memberState<unknown>(null)
  const [paymentFeeMain, setPaymentFeeMain] = memberState<unknown>(null)
  const [paymentListData, setPaymentListData] = memberState<unknown[]>([])
  const [zoduzavoInvoiceData, setZoduzavoInvoiceData] = memberState<object>({})
  const [constructionMemberAuthData, setConstructionMemberAuthData] = memberState<unknown>(null)
  const [chargingCard, setChargingCard] = state(false)
  const chargingConnectorsData = ref<object>({})

  return {
    serviceData,
    setServiceDataSelectType: (selectType: string) => setServiceData({ selectType }),
    setServiceDataIntroData: (introData: ServiceData['introData']) => setServiceData({ introData }),
    setServiceDataOrderData: (orderData: unknown) => setServiceData({ orderData }),
    setServiceDataOrderConfirmData: (orderConfirmData: unknown) => setServiceData({ orderConfirmData }),
    setServiceDataOrderDetail: (orderDetail: unknown) => setServiceData({ orderDetail }),
    clearServiceDataAllData: () => setServiceData(noServiceData),
    serviceReferral,
    setServiceReferralReferrer: (referrer: string) => setServiceReferral({ referrer }),
    setServiceReferralChannel: (channel: string) => setServiceReferral({ channel }),
    setServiceReferralDiscount: (discount: string) => setServiceReferral({ discount }),
    serviceCityAreaData,
    setServiceCityData: (city: ServiceCity[]) => setServiceCityAreaData({ city }),
    cityAreaData,
    setCityAreaData,
    tappayAlertSaveTime,
    setTappayAlertSaveTime,
    tempRatingScore,
    setTempRatingScore,
    quickAppointment,
    communityServiceTypeId,
    rulesData,
    setRulesDataDetailId,
    annData,
    setAnnData: ({ comId }: { comId: string }) => setAnn({ comId }),
    setAnnDataDetailId: (detailId: string) => setAnn({ detailId }),
    feedbackData,
    setFeedbackData,
    storeData,
    setStoreData,
    resourceData,
    setResourceListData: (list: unknown) => setResource({ list }),
    setResourceTypeData: (type: unknown) => setResource({ type }),
    voteData,
    setVoteData,
    postalData,
    setPostalData,
    collectData,
    setCollectData,
    facilityData,
    setFacilityData,
    setFacilityFavor,
    facilityReservation,
    setFacilityReservation,
    removeTabletStatus,
    setRemoveTabletStatus,
    inviteFamilyCommunity,
    setInviteFamilyCommunity,
    inviteFamilyTablet,
    setInviteFamilyTablet,
    billDetail,
    setBillDetail,
    paymentFeeMain,
    setPaymentFeeMain,
    paymentListData,
    setPaymentListData,
    zoduzavoInvoiceData,
    setZoduzavoInvoiceData,
    constructionMemberAuthData,
    setConstructionMemberAuthData,
    chargingCard,
    setChargingCard,
    chargingConnectorsData,
  }
}
