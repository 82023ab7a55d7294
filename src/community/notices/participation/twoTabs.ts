export type TabIndex = 0 | 1

/** The tab that the route names. */
export const tabOf = (routeTab?: string): TabIndex => (routeTab === '1' ? 1 : 0)

export const twoTabs = (first: string, second: string): { id: TabIndex; label: string }[] => [
  { id: 0, label: first },
  { id: 1, label: second },
]
