import { defineData } from '../../area.ts'
import type { Request } from '../../endpoint.ts'
import type { SampleService } from '../../world/services.ts'
import type { World } from '../../world/world.ts'
import { optionsOf, promotionsOf } from './serviceOptions.ts'

// A service's options and promotions as they are now: a supplier can change them while a buyer is ordering.

export const offerChangesIn = defineData(() => ({
  /** Ids of the services whose promotions have ended. */
  endedPromotions: new Set<number>(),
  /** How often every item has been revised. */
  revisions: 0,
}))

/** Each revision raises the price of every item by this amount. */
export const priceRise = 10

export const currentPromotions = (world: World, service: SampleService) =>
  offerChangesIn(world).endedPromotions.has(service.id) ? [] : promotionsOf(service)

export function currentOptions({ world, fileUrl }: Pick<Request, 'world' | 'fileUrl'>, service: SampleService) {
  const { endedPromotions, revisions } = offerChangesIn(world)
  const categories = structuredClone(optionsOf(service, fileUrl))
  for (const item of categories.flatMap((category) => category.price_option)) {
    if (endedPromotions.has(service.id)) item.promotion_list = []
    item.price += revisions * priceRise
    if (!item.ProductInfo) continue
    item.ProductInfo.Version += revisions
    for (const sku of item.ProductInfo.Skus) {
      sku.Version += revisions
      sku.Price += revisions * priceRise
    }
  }
  return categories
}
