import { ref } from 'vue'
import { raiseAppEvent } from '@/base/events'
import { storePlain } from '@/base/storage'
import type { City, ServiceCity } from '../records/places'
import type { Service } from '../records/services'
import { memberRef, onSignOut } from './state'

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
  const serviceData = memberRef<ServiceData>({ selectType: '', introData: null })
  let orders = 0
  function setServiceDataIntroData(introData: OrderedService | null) {
    if (introData) introData.orderKey ??= ++orders
    serviceData.value.introData = introData
  }
  function clearServiceDataAllData() {
    serviceData.value.introData = null
    raiseAppEvent('serviceDataCleared')
  }

  const serviceReferral = ref<ServiceReferral>({ referrer: '', channel: 0, discount: '' })
  const serviceCityAreaData = ref<{ city: ServiceCity[] | null }>({ city: null })
  const cityAreaData = ref<City[] | null>(null)
  const removeTabletStatus = memberRef<RemoveTabletStatus>({ status: 'pending', token: '' })

  const chargingCard = ref(localStorage.getItem('chargeCard') !== null)
  /** The card is there again after a restart. */
  function setChargingCard(isShown: boolean) {
    chargingCard.value = isShown
    if (isShown) storePlain('chargeCard', true)
    else localStorage.removeItem('chargeCard')
  }
  onSignOut(() => setChargingCard(false))

  return {
    serviceData,
    setServiceDataIntroData,
    clearServiceDataAllData,
    serviceReferral,
    serviceCityAreaData,
    cityAreaData,
    removeTabletStatus,
    chargingCard,
    setChargingCard,
  }
}
