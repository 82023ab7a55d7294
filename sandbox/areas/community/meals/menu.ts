/**
 * Turns a short list of dishes into the menu sent to the app, and prices order lines from that
 * same menu. Ids are derived from positions when the module loads: an option's id is its group's
 * id times ten plus its index, so group 1 has options 10, 11 and 12. `lineOf` looks a dish up by
 * such an id, and `totalOf` adds up the resulting lines.
 */
const optionGroup = (Id: number, Name: string, ...options: string[]) => ({
  Id,
  Name,
  Children: options.map((Name, index) => ({ Id: Id * 10 + index, Name })),
})

const rice = optionGroup(1, '飯量', '正常', '少飯', '換地瓜')
const spice = optionGroup(2, '辣度', '不辣', '小辣', '大辣')
const sugar = optionGroup(3, '甜度', '無糖', '微糖', '半糖', '正常甜')
const ice = optionGroup(4, '冰量', '熱', '去冰', '少冰', '正常冰')

/** A dish without `general` is sold for cash points only. */
interface Dish {
  name: string
  general?: number
  cash: number
  options?: (typeof rice)[]
  isSoldOut?: boolean
}

/**
 * The order matters, because ids come from it. A dish inserted before others shifts their ids,
 * including those the sample orders use, so new ones are best added at the end.
 */
const categories: Record<string, Dish[]> = {
  主廚套餐: [
    { name: '椒麻雞腿飯', general: 160, cash: 150, options: [rice, spice] },
    { name: '鹽烤鯖魚定食', general: 180, cash: 170, options: [rice] },
    { name: '三杯杏鮑菇飯', general: 130, cash: 120, options: [rice] },
    { name: '炭烤肋眼牛排', cash: 480 },
  ],
  麵食: [
    { name: '紅燒牛肉麵', general: 170, cash: 160, options: [spice] },
    { name: '鮮蝦餛飩麵', general: 110, cash: 100 },
    { name: '麻醬涼麵', general: 80, cash: 75, isSoldOut: true },
  ],
  輕食: [
    { name: '燻雞三明治', general: 85, cash: 80 },
    { name: '田園沙拉', general: 90, cash: 85 },
    { name: '南瓜濃湯', general: 60, cash: 55 },
  ],
  甜點: [
    { name: '檸檬塔', general: 80, cash: 80 },
    { name: '手工豆花', general: 45, cash: 45 },
  ],
  咖啡與茶: [
    { name: '美式咖啡', general: 60, cash: 60, options: [ice] },
    { name: '拿鐵', general: 80, cash: 80, options: [ice] },
    { name: '蜜香紅茶', general: 45, cash: 40, options: [sugar, ice] },
  ],
  宴客預訂: [{ name: '六人份合菜', cash: 2400 }],
}

export const menu = {
  Parents: Object.entries(categories).map(([Name, dishes], index) => ({
    Id: index + 1,
    Name,
    IsCheck: 1,
    Children: dishes.map(({ name, general, cash, options, isSoldOut }, position) => {
      // The second dish of the third category gets 301, and its prices get 3011 and 3012. A
      // category has room for 100 dishes before ids run into the next one.
      const Id = (index + 1) * 100 + position
      return {
        Id,
        ParentId: index + 1,
        Name: name,
        IsCheck: isSoldOut ? 0 : 1,
        Prices: [
          { Id: Id * 10 + 1, PriceType: 1, UnitPrice: general ?? 0, IsCheck: general ? 1 : 0 },
          { Id: Id * 10 + 2, PriceType: 2, UnitPrice: cash, IsCheck: 1 },
        ],
        ChooseParents: options ?? null,
      }
    }),
  })),
}

/** An order line at the menu's own price; undefined if the dish isn't on sale for this kind of points. */
export function lineOf(dishId: number, priceType: number, Quantity: number) {
  // `lineOf(100, 1, 2)` gives two at 160. `lineOf(103, 1, 1)` gives undefined, since that dish has
  // no general price, and so does any request for the sold-out 202. The quantity is taken as
  // given, so callers must check it.
  for (const { Name: GroupName, Children } of menu.Parents) {
    const dish = Children.find(({ Id, IsCheck }) => Id === dishId && IsCheck)
    const price = dish?.Prices.find(({ PriceType, IsCheck }) => PriceType === priceType && IsCheck)
    if (dish && price) return { GroupName, ItemName: dish.Name, UnitPrice: price.UnitPrice, Quantity }
  }
}

/**
 * Derived from `lineOf`, so a field added there reaches orders and receipts without a second
 * declaration.
 */
export type Line = NonNullable<ReturnType<typeof lineOf>>

export const totalOf = (lines: Line[]) => lines.reduce((sum, { UnitPrice, Quantity }) => sum + UnitPrice * Quantity, 0)
