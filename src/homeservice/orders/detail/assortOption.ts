/** Groups lines by their category, in the order in which the categories first appear. */
export const assortOption = <Line extends { category_name: string }>(lines: Line[]) =>
  [...new Set(lines.map((line) => line.category_name))].map((category_name) => ({
    category_name,
    items: lines.filter((line) => line.category_name === category_name),
  }))
