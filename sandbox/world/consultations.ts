import { defineData } from '../area.ts'
import type { Entry } from './serviceHistory.ts'
import { inDays } from './time.ts'
import type { World } from './world.ts'

/** A consultation with a vendor, which is stored as an order. */
export interface VendorConsultation extends Entry {
  orderId: number
  sn: string
  /** 1 looking for a vendor, 2 in service, 3 ended */
  stage: 1 | 2 | 3
  placedAt: number
  /** Until somebody is found, the latest time of the consultation. */
  consultedAt: number | null
  isUnseen?: boolean
  items: { category: string; name: string; price: number; count: number }[]
  choices: { category: string; name: string }[]
  answers: { category: string; answer: string }[]
  channel?: { id: number; other?: string }
  referrer: string
  note: string
  /** The last one is the current one. */
  steps: { note: string; at: number }[]
  rating?: { score: number; note: string }
}

/** A consultation with the platform's customer service. */
export interface PlatformConsultation extends Entry {
  id: number
  isEnded?: boolean
  /** Placed without a form: the chat room asks the questions. */
  isQuick?: boolean
  /** What is wrong with it: its chat room can't be created, or the host has lost its id too. */
  lacks?: 'room' | 'id'
  /** Set once the questions have been answered, or the member has written without doing so. */
  answers?: unknown[]
}

const visit = (name: string, price = 0) => [{ category: '諮詢項目', name, price, count: 1 }]

function sample(
  orderId: number,
  serviceId: number,
  stage: VendorConsultation['stage'],
  daysAgo: number,
  particulars: Partial<VendorConsultation> = {},
): VendorConsultation {
  const placedAt = inDays(-daysAgo)
  const steps = [
    { note: '', at: placedAt },
    ...(stage > 1 ? [{ note: '', at: inDays(1 - daysAgo) }] : []),
    ...(stage === 3 ? [{ note: '已說明報價與施作方式，謝謝您的諮詢。', at: inDays(2 - daysAgo) }] : []),
  ]
  return {
    orderId,
    sn: `C${orderId}`,
    member: 'yijun',
    serviceId,
    stage,
    placedAt,
    consultedAt: inDays(2 - daysAgo),
    items: visit('線上諮詢'),
    choices: [],
    answers: [],
    referrer: '',
    note: '',
    steps,
    ...particulars,
  }
}

const createVendorConsultations = () => [
  sample(46_120, 705, 1, 0.2, { note: '舊家在四樓，沒有電梯。' }),
  sample(46_118, 204, 1, 1, { consultedAt: null }),
  sample(46_105, 403, 2, 6, {
    isUnseen: true,
    items: [...visit('到府丈量', 300), { category: '加選項目', name: '色卡寄送', price: 150, count: 2 }],
    choices: [
      { category: '施作空間', name: '客廳' },
      { category: '施作空間', name: '主臥室' },
    ],
    answers: [{ category: '屋齡與坪數', answer: '屋齡 12 年，約 28 坪' }],
    channel: { id: 99, other: '電梯裡的海報' },
    referrer: '王淑芬',
    note: '牆面有壁癌，想一起處理。\n平日晚上七點後方便聯絡。',
  }),
  sample(46_097, 203, 2, 9),
  sample(46_052, 401, 3, 20, {
    channel: { id: 2 },
    note: '廚房水槽下方漏水。',
    items: [...visit('線上諮詢'), { category: '加選項目', name: '到府檢查', price: 500, count: 1 }],
  }),
  sample(46_031, 404, 3, 32, { rating: { score: 4, note: '說明很清楚，也教我怎麼自己換濾心。' } }),
  sample(45_988, 704, 3, 45, { rating: { score: 5, note: '' } }),
  ...[701, 402, 303, 202, 104, 102, 603, 302].map((serviceId, index) =>
    sample(45_960 - index * 17, serviceId, 3, 60 + index * 14, {
      rating: { score: 3 + (index % 3), note: index % 2 ? '' : '回覆很快，謝謝。' },
    }),
  ),
]

/** The newest first. */
export const vendorConsultationsIn = defineData(createVendorConsultations)

export const platformConsultationsIn = defineData((): PlatformConsultation[] => [
  { id: 7001, member: 'yijun', serviceId: 401 },
  { id: 7002, member: 'guanting', serviceId: 401, lacks: 'room' },
  { id: 7003, member: 'jiahao', serviceId: 401, lacks: 'id' },
  { id: 7004, member: 'yijun', serviceId: 502, isQuick: true },
  { id: 7005, member: 'yijun', serviceId: 103, isQuick: true, isEnded: true, answers: [] },
  { id: 7006, member: 'yijun', serviceId: 301, isEnded: true },
])

export const findVendorConsultation = (world: World, orderId: number) =>
  vendorConsultationsIn(world).find((consultation) => consultation.orderId === orderId)
