/** A tool that communities can have. Two numberings exist side by side: of tools, and of services. */
interface Tool {
  /**
   * Overlaps with `service`: 2 is the id of `fee` but the service of `postal`, and 10 is the id of
   * `vote` but the service of `feedback`. A lookup that mixes the two finds a wrong tool instead
   * of failing.
   */
  id: number
  /**
   * Missing for `smartLocker` and `orderFood`, so code that goes by service has to cope with
   * undefined.
   */
  service?: number
  /**
   * Spelled in several styles, such as `community_push`, `smartLocker` and `BA-Alert`, so it can't
   * be derived from a rule.
   */
  key: string
  name: string
}

/**
 * Sorted by neither number, so an entry has to be found by `id`, `service` or `key`, not by
 * position. Each of these is unique in the list, and a new entry has to keep it so.
 */
export const tools: Tool[] = [
  { id: 46, service: 1, key: 'announcement', name: '公佈欄' },
  { id: 49, service: 2, key: 'postal', name: '我的包裹' },
  { id: 2, service: 11, key: 'fee', name: '管理費' },
  { id: 51, service: 5, key: 'reservation', name: '公設預約' },
  { id: 38, service: 17, key: 'guest', name: '訪客登記' },
  { id: 10, service: 6, key: 'vote', name: '線上投票' },
  { id: 33, service: 10, key: 'feedback', name: '意見反映' },
  { id: 47, service: 4, key: 'community_push', name: '個人通知' },
  { id: 48, service: 3, key: 'collection_payment', name: '寄放物品' },
  { id: 53, service: 9, key: 'calendar', name: '行事曆' },
  { id: 52, service: 8, key: 'statute', name: '規約辦法' },
  { id: 54, service: 7, key: 'gas', name: '瓦斯抄表' },
  { id: 57, service: 16, key: 'intercom', name: '對講機' },
  { id: 43, service: 22, key: 'TravikGuardSetting', name: '雲端室內機' },
  { id: 24, service: 20, key: 'BA-Alert', name: '社區告警' },
  { id: 30, service: 23, key: 'EVCharging', name: '社區充電' },
  { id: 23, service: 19, key: 'communityActivity', name: '區權會報到' },
  { id: 55, service: 12, key: 'surrounding_stores', name: '周邊店家' },
  { id: 42, key: 'smartLocker', name: '智慧櫃' },
  { id: 64, key: 'orderFood', name: '社區點餐' },
]

/** Home services that communities offer beside their tools. `drawing` is the icon's path on a grid of 24. */
export const residentServices = [
  { id: 1, category: 5, name: '洗衣', drawing: 'M5 3h14v18H5zM8 14a4 4 0 1 0 8 0a4 4 0 1 0-8 0M8 6.5v.01M11 6.5v.01' },
  { id: 2, category: 1, name: '清潔', drawing: 'M4 9h16l-2 12H6zM7 9a5 6 0 0 1 10 0' },
  { id: 3, category: 227, name: '冷氣', drawing: 'M3 5h18v8H3zM7 10h10M8 16l-1 4M12 16v4M16 16l1 4' },
  {
    id: 4,
    category: 6,
    name: '搬運',
    drawing: 'M5 17H2V6h12v11H9M14 9h4l4 4v4h-2M5 17a2 2 0 1 0 4 0a2 2 0 1 0-4 0M16 17a2 2 0 1 0 4 0a2 2 0 1 0-4 0',
  },
  { id: 5, category: 4, name: '水電', drawing: 'M13 3L5 14h6v7l8-11h-6z' },
  { id: 6, category: 1, name: '除蟎', drawing: 'M3 6v13M3 16h18v3M21 16v-3a3 3 0 0 0-3-3h-7v6M7 12v.01' },
]
