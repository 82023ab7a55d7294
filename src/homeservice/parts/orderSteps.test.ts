/*
 * Checks that a step is saved only to the order it was made for.
 */
import { expect, it } from 'vitest'
import { useAppStore } from '@/backend/store/appStore'
import { useOrderDraftStore } from './orderDraft'
import { orderedService, saveToDraft } from './orderSteps'

it('saves a step for its own order only, also once a copy of the service is stored', () => {
  const store = useAppStore()
  const draft = useOrderDraftStore()
  const order = () => store.setServiceDataIntroData({ service_id: 8, type_id: 158 })
  order()
  const service = orderedService()
  // This stores a new object with the same `orderKey`, so the order still counts as the same one.
  store.setServiceDataIntroData({ ...store.serviceData.introData, service_id: 8, service_title: '清洗' })
  saveToDraft(service, { isAgreeTerms: true })
  expect(draft.orderData).toEqual({ serviceId: 8, isAgreeTerms: true })

  store.clearServiceDataAllData()
  saveToDraft(service, { isAgreeTerms: true })
  order() // the same service again
  // The `service_id` matches again, but the new order has another `orderKey`, so nothing is saved.
  saveToDraft(service, { isAgreeTerms: true })
  expect(draft.orderData).toBeNull()
})
