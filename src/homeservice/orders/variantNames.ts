import { listOf } from '@/base/data'
import type { OrderLine } from '@/backend/records/orders'

/** The chosen options of a product ("浴巾/米白"); empty for a product without variants and for other items. */
export const variantNames = ({ ProductInfo }: Pick<OrderLine, 'ProductInfo'>) =>
  listOf(ProductInfo?.Sku?.VariantsAndOptions)
    .flatMap(({ ProductVariantOptionName: name }) => name || [])
    .join('/')
