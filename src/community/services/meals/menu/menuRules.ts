import { recordsOf } from '@/base/data'
import type { Menu, MenuItem } from '@/backend/endpoints/meals'
import type { DiningCartLine } from '../orderFood'

type Option = MenuItem['ChooseParents'][number]['Children'][number]

const offeredPrice = ({ Prices }: MenuItem, pointType: number) =>
  recordsOf(Prices).find(({ PriceType, IsCheck }) => PriceType === pointType && IsCheck === 1)

const priceOf = (item: MenuItem, pointType: number) => offeredPrice(item, pointType) ?? recordsOf(item.Prices)[0]

export const getItemPrice = (item: MenuItem, pointType: number) => priceOf(item, pointType)?.UnitPrice ?? 0

/** The categories and dishes that are on sale for this kind of points. */
export const filterMenu = (menu: Menu | null, pointType: number) =>
  recordsOf(menu?.Parents)
    .filter(({ IsCheck }) => IsCheck === 1)
    .map((category) => ({
      ...category,
      Children: recordsOf(category.Children).filter((item) => item.IsCheck === 1 && offeredPrice(item, pointType)),
    }))
    .filter(({ Children }) => Children.length)

/** A group without options is left out: nothing could be chosen in it, so the dish could never be ordered. */
export const optionGroupsOf = ({ ChooseParents }: MenuItem) =>
  recordsOf(ChooseParents)
    .map((group) => ({ ...group, Children: recordsOf(group.Children) }))
    .filter(({ Children }) => Children.length)

/** The option that a cart line has in each of the dish's groups. */
export const optionsOfLine = (item: MenuItem, line?: DiningCartLine) =>
  optionGroupsOf(item).map(({ Children }) =>
    Children.find(({ Id }) => line?.chooses?.some(({ SpecSettingId }) => String(SpecSettingId) === String(Id))),
  )

export const findDish = (menu: Menu | null, { menuSettingId }: DiningCartLine) =>
  recordsOf(menu?.Parents)
    .flatMap(({ Children }) => recordsOf(Children))
    .find(({ Id }) => String(Id) === String(menuSettingId))

/** The cart at the menu's present prices, without the dishes that are no longer on it. */
export const atPresentPrices = (menu: Menu | null, cart: DiningCartLine[]) =>
  cart.flatMap((line) => {
    const dish = findDish(menu, line)
    const price = dish?.IsCheck === 1 && offeredPrice(dish, line.priceType)
    return price ? { ...line, menuPriceId: price.Id, unitPrice: price.UnitPrice } : []
  })

export interface DishChoice {
  item: MenuItem
  options: Option[]
  quantity: number
}

export const cartLineOf = (
  menu: Menu | null,
  pointType: number,
  { item, options, quantity }: DishChoice,
): DiningCartLine => ({
  menuSettingId: item.Id,
  menuPriceId: priceOf(item, pointType)?.Id ?? '',
  groupName: recordsOf(menu?.Parents).find(({ Id }) => String(Id) === String(item.ParentId))?.Name ?? '',
  itemName: item.Name,
  // eslint-disable-next-line marks/no-full-width -- the host stores it
  chooseName: options.flatMap(({ Name }) => Name || []).join('，'),
  unitPrice: getItemPrice(item, pointType),
  quantity,
  chooses: options.map(({ Id, Name }) => ({ SpecSettingId: Id, Name })),
  priceType: pointType,
})
