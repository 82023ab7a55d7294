/*
 * Puts the stores into the states in which a user arrives at the steps of an order. Some starts
 * load a service and store it whole, others store just its id, and others go on to save a draft
 * with items already chosen. Only the start of a consultation returns a value to its caller.
 */
import { mainGetGroupDetailByHasPromotionTag } from '@/backend/endpoints/services'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { readService, setReservationFormat } from '../serviceRecord'
import type { OrderData } from './orderDraft'
import { orderedService, saveToDraft } from './orderSteps'
import { emptySelection, pricedItems } from './selection'

/** As the introduction page's order button leaves the store. */
async function startOrder(service_id: number) {
  const service = await readService(service_id)
  // Clearing has to come before storing, and it also drops the draft of an earlier order. If no
  // service was read, the store stays cleared.
  useAppStore().clearServiceDataAllData()
  if (service) useAppStore().setServiceDataIntroData(setReservationFormat(service))
  return undefined
}

/** As the delivery-mode page leaves it. */
function startById(service_id: number) {
  // With no `type_id` stored, `orderedService` gives null.
  useAppStore().setServiceDataIntroData({ service_id })
  return undefined
}

/** An order with two pieces of the service's first item. */
async function fillOrder(id: number, more: Partial<OrderData> = {}) {
  const category = emptySelection(dataOf(await mainGetGroupDetailByHasPromotionTag({ id })))
  // `pricedItems` returns the very items of `category`, so the quantity ends up in the draft saved
  // below. The slice lets a service without priced items pass.
  for (const item of pricedItems(category).slice(0, 1)) item.num = 2
  // This must finish before the draft is saved: it clears the old draft, and `saveToDraft` does
  // nothing without a stored service.
  await startOrder(id)
  saveToDraft(orderedService(), { optionData: { category }, ...more })
  return undefined
}

export const orderCleaning = () => startOrder(101)
export const orderKitchenCleaning = () => startOrder(102)
export const orderHousework = () => startOrder(103)
export const orderMattress = () => startOrder(104)
export const orderAirConditioner = () => startOrder(201)
export const orderWasher = () => startOrder(202)
export const orderLaundry = () => startOrder(301)
export const orderRepair = () => startOrder(401)
export const orderLamp = () => startOrder(402)
export const orderTowels = () => startOrder(601)
export const orderHerbs = () => startOrder(603)
export const orderPetSitting = () => startOrder(701)

export const orderParcelById = () => startById(501)
export const orderClosedById = () => startById(404)
export const orderRedirectedById = () => startById(203)
export const orderUncoveredById = () => startById(302)

export const orderTwoParcels = () => fillOrder(501)
export const orderAgain = () => fillOrder(201, { isAgreeTerms: false, isServiceModify: { price: true } })

export async function askAboutCleaning() {
  await startOrder(101)
  return { isPlatformConsultation: true }
}
