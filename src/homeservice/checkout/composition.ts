/*
 * Turns the draft of an order into the plain fields that an order request carries. composeOrder
 * settles the date first, because the booked times are built on it, and then gathers recipients,
 * item lines, ticked options and answers from small helpers. The draft itself isn't changed. Fee
 * lines are built separately by feeLinesOf, from the fees that its caller passes in.
 */
import { listOf } from '@/base/data'
import { formatDate } from '@/base/dates'
import type { FeeOption, Product, Service, Sku } from '@/backend/records/services'
import type { OrderData, Recipient, TimeChoice } from '../parts/orderDraft'
import { hasBookingStep, hasRecipient } from '../parts/orderSteps'
import { cartLines, categoryKind, type Category } from '../parts/selection'
import { timeTypeOf } from '../serviceRecord'

// The draft in the fields of an order.

const clock = (time?: TimeChoice) => `${time?.selectHour ?? ''}:${time?.selectMinute ?? ''}:00`
/**
 * Hour 24 belongs to the next day, so 24:00 is sent as 23:59:59, which keeps it on the booked
 * date.
 */
const clockUpToMidnight = (time?: TimeChoice) => (time?.selectHour === '24' ? '23:59:59' : clock(time))

/** The booked start, and the end where the time type has one. Undefined for the types without a time of day. */
function reservationOf(timeType: number, date: string, order: OrderData) {
  const { selectDateTime_start: start, selectDateTime_due: due } = order
  if ([3, 5, 7].includes(timeType)) return { start_time: `${date} ${clockUpToMidnight(start)}` }
  if (![4, 6, 8].includes(timeType)) return undefined
  // Both times share one date: a booking from 22:30 to 24:00 gives 22:30:00 and 23:59:59 of the
  // same day.
  return { start_time: `${date} ${clock(start)}`, due_time: `${date} ${clockUpToMidnight(due)}` }
}

/**
 * The test for 09 must come first, because those numbers start with 0 too. The field that doesn't
 * apply is sent empty, but a number without a leading 0 yields neither field.
 */
function phoneFields(phone: string): { phone?: string; tel?: string } {
  if (phone.startsWith('09')) return { phone, tel: '' }
  return phone.startsWith('0') ? { phone: '', tel: phone } : {}
}

const contactOf = ({ name, phone, post_id, city, area, address }: Recipient) => ({
  name,
  ...phoneFields(phone),
  post_id,
  address: city + area + address,
})

/** The product with the versions that the buyer saw, by which the server notices a change. */
function orderedProduct(product: Product, sku: Sku | undefined = listOf(product.Skus)[0]) {
  // A missing sku has already been replaced by the product's first one, so this is a product
  // without any. feeLinesOf then falls back to an empty object, while itemLines keeps undefined.
  if (!sku) return undefined
  const variants = listOf(product.Variants)
  const options = variants.flatMap((variant) => listOf(variant.Options))
  // Options are looked up by their own id across all variants. If an id occurs twice, the version
  // of the last entry counts, and without a match it is 0.
  const VariantsAndOptions = listOf(sku.VariantsAndOptions).map((pair) => ({
    ...pair,
    ProductVariantVersion:
      variants.filter((each) => each.ProductVariantId === pair.ProductVariantId).at(-1)?.Version ?? 0,
    ProductVariantOptionVersion:
      options.filter((each) => each.ProductVariantOptionId === pair.ProductVariantOptionId).at(-1)?.Version ?? 0,
  }))
  const { ProductId, Version } = product
  return { ProductId, Version, Sku: { SkuId: sku.SkuId, Version: sku.Version, VariantsAndOptions } }
}

const itemLines = (categories: Category[]) =>
  cartLines(categories).map(({ item, sku, count }) => ({
    price_id: item.price_id,
    price_count: count,
    ...(item.ProductInfo && { ProductInfo: orderedProduct(item.ProductInfo, sku) }),
  }))

export const hasChoices = ({ category_option: kind }: Category) =>
  kind === categoryKind.single || kind === categoryKind.multiple

/**
 * A tick counts only in a category of single or multiple choice; ticks in other kinds are left
 * out.
 */
const chosenOptions = (categories: Category[]) =>
  categories
    .filter(hasChoices)
    .flatMap(({ option }) => option.filter(({ isCheck }) => isCheck).map(({ option_id }) => ({ option_id })))

const answers = (categories: Category[]) =>
  categories
    .filter(({ category_option, optionNote }) => category_option === categoryKind.note && optionNote)
    .map(({ category_id, optionNote }) => ({ category_id, answer: optionNote }))

export function composeOrder(service: Service, order: OrderData) {
  const categories = order.optionData?.category ?? []
  // Falsy without a booking step or a chosen date, and then today's date is used below.
  const bookedDate = hasBookingStep(service) && order.selectDate
  const reservation_datetime = formatDate(bookedDate || Date.now(), 'YYYY/MM/DD')
  // A platform consultation carries a date, but neither a reserved time nor recipients.
  const isOrder = !order.isPlatformConsultation
  return {
    reservation_datetime,
    order_reservation: isOrder ? reservationOf(timeTypeOf(service), reservation_datetime, order) : undefined,
    order_contacts: isOrder && hasRecipient(service) ? order.order_contacts?.map(contactOf) : undefined,
    details: itemLines(categories),
    optionDetails: chosenOptions(categories),
    qaList: answers(categories),
  }
}
export type Composition = ReturnType<typeof composeOrder>

/** The lines for the fees in effect, which follow the item lines. */
export const feeLinesOf = (contactFees: FeeOption[], pickupFees: FeeOption[]) => [
  ...contactFees.map(({ PriceId, ProductInfo }) => ({
    price_id: PriceId,
    price_count: 1,
    ProductInfo: (ProductInfo && orderedProduct(ProductInfo)) ?? {},
  })),
  ...pickupFees.map(({ PriceId }) => ({ price_id: PriceId, price_count: 1 })),
]
