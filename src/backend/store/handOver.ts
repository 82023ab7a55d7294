import { raiseAppEvent } from '@/base/events'
import { storePlain } from '@/base/storage'
import type { City, ServiceCity } from '../records/places'
import type { Service } from '../records/services'
import { memberState, merging, onSignOut, state } from './state'

export interface OrderedService extends Partial<Service> {
  service_id: Service['service_id']
  isPlatformConsultation?: boolean
  /** Tells one order from the next, also of the same service. Copies of the record keep it. */
  orderKey?: number
}

interface ServiceData {
  /** The selected category's id. */
  selectType: string | number
  /** The service being viewed. Only its id is set when the option page has to load the rest. */
  introData: OrderedService | null
}

interface ServiceReferral {
  referrer: string
  channel: string | 0
  discount: string
}

interface RemoveTabletStatus {
  status: 'pending' | 'wait' | 'receive'
  token: string
}

/** Data that pages share with the shell, links, pushes or endpoints. What only areas read belongs in their stores. */
export function handOverState() {
  const [serviceData, setServiceData] = merging(memberState<ServiceData>({ selectType: '', introData: null }))
  let orders = 0
  function setServiceDataIntroData(introData: OrderedService | null) {
    if (introData) introData.orderKey ??= ++orders
    setServiceData({ introData })
  }
  function clearServiceDataAllData() {
    setServiceData({ introData: null })
    raiseAppEvent('serviceDataCleared')
  }

  const [serviceReferral, setServiceReferral] = merging(
    state<ServiceReferral>({ referrer: '', channel: 0, discount: '' }),
  )
  const [serviceCityAreaData, setServiceCityAreaData] = state<{ city: ServiceCity[] | null }>({ city: null })
  const [cityAreaData, setCityAreaData] = state<City[] | null>(null)
  const [removeTabletStatus, setRemoveTabletStatus] = memberState<RemoveTabletStatus>({ status: 'pending', token: '' })

  const [chargingCard, showChargingCard] = state(localStorage.getItem('chargeCard') !== null)
  /** The card is there again after a restart. */
  function setChargingCard(isShown: boolean) {
    showChargingCard(isShown)
    if (isShown) storePlain('chargeCard', true)
    else localStorage.removeItem('chargeCard')
  }
  onSignOut(() => setChargingCard(false))

  return {
    serviceData,
    setServiceDataSelectType: (selectType: ServiceData['selectType']) => setServiceData({ selectType }),
    setServiceDataIntroData,
    clearServiceDataAllData,
    serviceReferral,
    setServiceReferralReferrer: (referrer: string) => setServiceReferral({ referrer }),
    setServiceReferralChannel: (channel: string) => setServiceReferral({ channel }),
    setServiceReferralDiscount: (discount: string) => setServiceReferral({ discount }),
    serviceCityAreaData,
    setServiceCityData: (city: ServiceCity[]) => setServiceCityAreaData({ city }),
    cityAreaData,
    setCityAreaData,
    removeTabletStatus,
    setRemoveTabletStatus,
    chargingCard,
    setChargingCard,
  }
}
