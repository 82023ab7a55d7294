/*
 * Builds complete items, categories and products for tests from defaults, which the caller's
 * `fields` override because they are spread last. A product is an item with variants, and its SKUs
 * fit those variants through a shared numbering of option ids.
 */
import type { Category, CountedSku, Item } from './selection'

// Builders for unit tests.

export const anItem = (fields: Partial<Item> = {}): Item => ({
  price_id: 1,
  price_name: '分離式冷氣',
  price_desc: '',
  price: 100,
  max_limit: 100,
  num: 0,
  Images: [],
  promotion_list: [],
  promotion_data: [],
  ProductInfo: null,
  ...fields,
})

/**
 * `category_option` 1 is the priced kind, so the items count in the cart unless a test overrides
 * it.
 */
export const aCategory = (fields: Partial<Category> = {}): Category => ({
  category_id: 1,
  category_name: '清洗項目',
  category_desc: '',
  category_tips: '',
  category_option: 1,
  lowest_limit: 0,
  max_limit: 0,
  is_required: false,
  price_option: [],
  option: [],
  optionNote: '',
  ...fields,
})

/** The tens digit of an option's id is the id of its variant. */
export const aSku = (optionIds: number[], Price: number, num?: number): CountedSku => ({
  SkuId: Number(optionIds.join('')),
  Price,
  Version: 1,
  num,
  VariantsAndOptions: optionIds.map((id) => ({
    ProductVariantId: Math.floor(id / 10),
    ProductVariantOptionId: id,
    Note: '',
  })),
})

/**
 * Options are numbered from 1 within their variant: the third of variant 2 is 23, from which
 * `aSku` gets the 2 back. This holds for up to nine names.
 */
const aVariant = (id: number, names: string[]) => ({
  ProductVariantId: id,
  Name: '',
  Version: 1,
  Options: names.map((Name, index) => ({ ProductVariantOptionId: id * 10 + index + 1, Name, Version: 1 })),
})

/** An item in the sizes 11 and 12 and the colours 21, 22 and 23. */
export const aProduct = (Skus: CountedSku[], fields: Partial<Item> = {}) =>
  anItem({
    num: Skus.reduce((total, { num = 0 }) => total + num, 0),
    ProductInfo: {
      ProductId: 1,
      Version: 1,
      VariantCount: 2,
      Variants: [aVariant(1, ['單人', '雙人']), aVariant(2, ['米白', '霧灰', '湖綠'])],
      Skus,
    },
    ...fields,
  })
