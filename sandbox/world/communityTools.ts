/** A tool that communities can have. Two numberings exist side by side: of tools, and of services. */
interface Tool {
  id: number
  service?: number
  key: string
  name: string
}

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
