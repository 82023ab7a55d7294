/*
 * Puts ready-made orders into the store, as if the steps before the checkout had been completed.
 * Most of the exported functions go through `book`, which fetches a service's options and
 * promotions, makes a choice and works out the discounts. `storeOrder` then reads the service,
 * replaces the former service data and saves the order as the draft. The consultation order skips
 * `book`, since it carries answers instead of priced items and a date.
 */
import { formatDate, startOfDay } from '@/base/dates'
import {
  mainGetGroupDetailByHasPromotionTag,
  mainGetPlatformConsultationQuestionInfo,
  promotionGetPromotionDataByServiceId,
} from '@/backend/endpoints/services'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { cartPieces, promotionDiscounts } from '../parts/money'
import type { OrderData } from '../parts/orderDraft'
import { orderedService, saveToDraft } from '../parts/orderSteps'
import { emptySelection, pricedItems, questionsAsSelection, variantProduct, type Category } from '../parts/selection'
import { readService, setReservationFormat } from '../serviceRecord'

/**
 * The minutes are fixed, so at('09') and at('11') span 09:00 to 11:00.
 */
const at = (selectHour: string) => ({ showHour: [], showMinute: [], selectHour, selectMinute: '00' })

const order_contacts = [
  {
    name: '林志遠',
    phone: '0922135790',
    post_id: '70041',
    city: '臺南市',
    area: '中西區',
    address: '府前路一段58號3樓',
  },
]

/** Two pieces of the first item, and the first answer to every question. */
function choose(categories: Category[]) {
  // An item with variants needs the quantity on one of its SKUs too, while a plain item has only
  // its own. Slicing instead of indexing makes an empty list a no-op.
  for (const item of pricedItems(categories).slice(0, 1)) {
    item.num = 2
    for (const sku of variantProduct(item)?.Skus.slice(0, 1) ?? []) sku.num = 2
  }
  for (const choice of categories.flatMap(({ option }) => option.slice(0, 1))) choice.isCheck = true
  return categories
}

/**
 * The service is read before anything is cleared, so a rejected request leaves the former order as
 * it was.
 */
async function storeOrder(service_id: number, order: Partial<OrderData>) {
  const service = await readService(service_id)
  useAppStore().clearServiceDataAllData()
  useAppStore().serviceReferral.discount = '' // a link's code outlives its order
  if (service) useAppStore().setServiceDataIntroData(setReservationFormat(service))
  saveToDraft(orderedService(), order)
  return undefined
}

/** As the steps before the checkout leave the store. */
async function book(id: number, more: Partial<OrderData> = {}, { withoutPromotions = false } = {}) {
  const options = dataOf(await mainGetGroupDetailByHasPromotionTag({ id }))
  // The choice is made before the discounts are worked out, because they depend on the pieces in
  // the cart.
  const category = choose(emptySelection(options, { withoutPromotions }))
  const { PromotionDataList } = dataOf(await promotionGetPromotionDataByServiceId({ service_id: id }))
  const promotions = withoutPromotions ? [] : PromotionDataList
  // The date is counted from today, so the sample doesn't go stale. `more` is spread last and can
  // override any of the usual values.
  return storeOrder(id, {
    optionData: { category, selectedPromotionData: promotionDiscounts(promotions, cartPieces(category)) },
    selectDate: formatDate(startOfDay(Date.now(), 5), 'YYYY/MM/DD'),
    reservation: 1,
    selectDateTime_start: at('09'),
    selectDateTime_due: at('11'),
    ...more,
  })
}

export const checkOutCleaning = () => book(101)
export const checkOutKitchen = () => book(102)
export const checkOutAirConditioners = () => book(201)
export const checkOutLaundry = () => book(301)
export const checkOutQuilts = () => book(302)
export const checkOutShoes = () => book(303)
export const checkOutRepair = () => book(401, {}, { withoutPromotions: true })
export const checkOutLamp = () => book(402)
export const checkOutPainting = () => book(403)
export const checkOutTowels = () => book(601)
export const checkOutHerbs = () => book(603, { order_contacts })
export const checkOutBoxes = () => book(604)
export const checkOutPetSitting = () => book(701)
export const checkOutTCatParcels = () => book(502, { order_contacts })

export const checkOutParcels = () =>
  book(501, {
    order_contacts,
    packageType: { Code: 'K02', Description: '衣物', IsValid: true },
    farAddData: { OutlyingIsland: false, FarSend: false, SendDays: 2 },
  })

/**
 * The channel and referrer can be set before booking, because `storeOrder` itself blanks only the
 * referral's discount.
 */
export function checkOutReferred() {
  useAppStore().serviceReferral.channel = '3'
  useAppStore().serviceReferral.referrer = '許家豪'
  return book(101)
}

async function bookByLink(code: string) {
  await book(101)
  // The code must follow the booking, as `storeOrder` empties the discount and would erase a code
  // set earlier.
  useAppStore().serviceReferral.discount = code
  return undefined
}
export const checkOutWithCode = () => bookByLink('HOME85')
export const checkOutWithRefusedCode = () => bookByLink('OTHER')

export async function checkOutQuestion() {
  const { questionInfo } = dataOf(await mainGetPlatformConsultationQuestionInfo({ ServiceId: 101 }))
  return storeOrder(101, {
    isPlatformConsultation: true,
    optionData: { category: choose(questionsAsSelection(questionInfo)) },
  })
}
