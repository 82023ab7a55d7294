/*
 * Holds sample orders in three states, unpaid, arranged and finished, and adds them to a world.
 */
import type { World } from '../../world/world.ts'
import { addSampleOrder, type OrderSample } from './sampleOrder.ts'

/**
 * The title sits beside the order's own fields, so one entry serves both the seeding and the list
 * of sample pages.
 */
export const detailSamples: (OrderSample & { title: string })[] = [
  {
    id: 47_001,
    title: '未付款',
    service: 101,
    items: { '3 小時小坪數': 1, 落地窗與紗窗: 2 },
    choices: ['有貓或狗', '廚房', '浴室'],
    answers: { 給清潔師的話: '請先到管理室換證，貓咪會躲在臥室。' },
  },
  {
    id: 47_002,
    title: '已安排',
    service: 101,
    items: { '4 小時全室清潔': 1 },
    isPaid: true,
    daysAgo: 5,
    stages: [1, 7],
  },
  {
    id: 47_003,
    title: '已完成，未讀',
    service: 201,
    items: { 分離式室內機: 1 },
    isPaid: true,
    daysAgo: 12,
    stages: [1, 7, 10, 2],
  },
]

export const addDetailSamples = (world: World) => detailSamples.forEach((sample) => addSampleOrder(world, sample))
