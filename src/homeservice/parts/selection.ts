import { listOf, type SentList } from '@/base/data'
import type {
  ConsultationQuestion,
  OptionCategory,
  OptionGroup,
  PricedItem,
  Product,
  Sku,
} from '@/backend/records/services'

// A service's options together with what the user chose.

/** The values of `category_option` that the app shows. */
export const categoryKind = { priced: 1, single: 2, multiple: 4, note: 5 } as const

export type CountedSku = Sku & { num?: number }

export interface Item extends Omit<PricedItem, 'ProductInfo'> {
  /** The quantity in the cart. With variants, it is the sum over the SKUs. */
  num: number
  ProductInfo: (Omit<Product, 'Skus'> & { Skus: CountedSku[] }) | null
}

export type Choice = OptionCategory['option'][number] & { isCheck: boolean }

export interface Category extends Omit<OptionCategory, 'price_option' | 'option'> {
  price_option: Item[]
  option: Choice[]
  optionNote: string
  /** Marked as incomplete on the option page. */
  error?: boolean
  /** A delivery surcharge, added by the contact page. */
  isFarAddOption?: boolean
}

/** The limit of an item for which the server sets none. */
const defaultItemLimit = 100

const emptyProduct = (product: Product) => ({
  ...product,
  Variants: listOf(product.Variants).map((variant) => ({ ...variant, Options: listOf(variant.Options) })),
  Skus: listOf(product.Skus).map((sku) => ({ ...sku, VariantsAndOptions: listOf(sku.VariantsAndOptions), num: 0 })),
})

const emptyItem = (item: PricedItem, withoutPromotions: boolean): Item => ({
  ...item,
  num: 0,
  max_limit: item.max_limit || defaultItemLimit,
  Images: listOf(item.Images),
  ProductInfo: item.ProductInfo ? emptyProduct(item.ProductInfo) : null,
  promotion_list: withoutPromotions ? [] : listOf(item.promotion_list),
  promotion_data: withoutPromotions ? [] : item.promotion_data,
})

const emptyCategory = (category: OptionCategory, withoutPromotions = false): Category => ({
  ...category,
  price_option: listOf(category.price_option).map((item) => emptyItem(item, withoutPromotions)),
  option: listOf(category.option).map((choice) => ({ ...choice, Images: listOf(choice.Images), isCheck: false })),
  optionNote: '',
  error: false,
})

/** The server's options with nothing chosen yet. No list in the result is null. */
export const emptySelection = (group: OptionGroup | null, { withoutPromotions = false } = {}) =>
  listOf(listOf(group?.service_detail)[0]?.category).map((category) => emptyCategory(category, withoutPromotions))

const kindOfQuestion: Record<number, number> = {
  1: categoryKind.single,
  2: categoryKind.multiple,
  3: categoryKind.note,
}

/** A consultation's questions as unanswered categories. */
export const questionsAsSelection = (questions: SentList<ConsultationQuestion>) =>
  listOf(questions).map((question) =>
    emptyCategory({
      category_id: question.CategoryId,
      category_name: question.CategoryName,
      category_desc: question.CategoryDescription,
      category_tips: question.Tips,
      category_option: kindOfQuestion[question.OptionId] ?? 0,
      is_required: question.IsRequired,
      lowest_limit: question.LowestLimit,
      max_limit: question.MaxLimit,
      price_option: [],
      option: listOf(question.QuestionInfoList).map((answer) => ({
        category_id: answer.CategoryId,
        option_id: answer.QuestionId,
        option_name: answer.QuestionName,
        option_desc: answer.QuestionDescription,
        Images: answer.Images,
      })),
    }),
  )

export const isPriced = (category: Category) => category.category_option === categoryKind.priced

export const pricedItems = (categories: Category[]) => categories.filter(isPriced).flatMap((each) => each.price_option)

export const withoutSurcharges = (categories: Category[]) => categories.filter((each) => !each.isFarAddOption)

/** The product of an item that has variants, or null. */
export const variantProduct = ({ ProductInfo }: Item) => (ProductInfo?.VariantCount ? ProductInfo : null)

/** A line of the cart: an item without variants, or one SKU of an item. */
export interface CartLine {
  category: Category
  item: Item
  sku?: CountedSku
  count: number
  /** The unit price before promotions. */
  price: number
}

function linesOf(category: Category, item: Item): CartLine[] {
  const skus = variantProduct(item)?.Skus
  if (!skus) return [{ category, item, count: item.num, price: item.price }]
  return skus.map((sku) => ({ category, item, sku, count: sku.num ?? 0, price: sku.Price }))
}

export const cartLines = (categories: Category[]) =>
  categories
    .filter(isPriced)
    .flatMap((category) => category.price_option.flatMap((item) => linesOf(category, item)))
    .filter((line) => line.count > 0)

/** The names of a SKU's options, such as ["雙人", "霧灰"]. */
export function skuOptionNames(item: Item, sku: Sku) {
  const options = item.ProductInfo?.Variants.flatMap((variant) => variant.Options) ?? []
  return sku.VariantsAndOptions.flatMap(
    ({ ProductVariantOptionId: id }) => options.find((option) => option.ProductVariantOptionId === id)?.Name ?? [],
  )
}
