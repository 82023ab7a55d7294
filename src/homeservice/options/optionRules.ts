import { sum } from '@/base/data'
import type { Service } from '@/backend/records/services'
import { categoryKind, type Category, type Choice } from '../parts/selection'

const isQuotationMode = (service: Service) => service.NegotiateModeId === 2

export const canUsePromotion = (service: Service) => service.has_promotion && !isQuotationMode(service)

/** 0 for a service without one. */
export const minimumSpend = (service: Service | null) => service?.MinimumSpendSetting?.Dollar ?? 0

export const quantityIn = (category: Category) => sum(category.price_option.map((item) => item.num))

const tickedIn = (category: Category) => category.option.filter((choice) => choice.isCheck).length

/** Applies a tap on a choice. Returns false if the category's maximum forbids it. */
export function selectCheckbox(category: Category, choice: Choice) {
  if (category.category_option === categoryKind.single) {
    for (const each of category.option) each.isCheck = each === choice
    return true
  }
  if (!choice.isCheck && category.max_limit && tickedIn(category) >= category.max_limit) return false
  choice.isCheck = !choice.isCheck
  return true
}

/** How many items, choices or notes a category needs, and how many it has. */
function demandOf(category: Category) {
  switch (category.category_option) {
    case categoryKind.priced:
      return { needed: category.lowest_limit, given: quantityIn(category) }
    case categoryKind.single:
      return { needed: 1, given: tickedIn(category) }
    case categoryKind.multiple:
      return { needed: category.lowest_limit, given: tickedIn(category) }
    case categoryKind.note:
      return { needed: category.is_required ? 1 : 0, given: category.optionNote ? 1 : 0 }
    default:
      return { needed: 0, given: 0 }
  }
}

export const isRequired = (category: Category) => demandOf(category).needed > 0

/** Whether something is chosen or typed there. */
export const isAnswered = (category: Category) => demandOf(category).given > 0

export function isIncomplete(category: Category) {
  const { needed, given } = demandOf(category)
  return given < needed
}
