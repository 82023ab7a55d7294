import type { ScoreTag } from '../../../../src/backend/endpoints/ratings.ts'

/** A tag that the app may still offer, and that a rating is refused with. */
export const retiredTag = '包裝精美'

// By whom they are about: the platform, the vendor and the customer service.
const names = {
  positive: {
    平台: ['預約流程順暢', '通知即時', '價格透明', '付款方便'],
    供應商: ['準時到府', '細心負責', '態度親切', '技術專業', '環境整潔', '說明清楚', '動作俐落', retiredTag],
    客服: ['回覆快速', '耐心解說', '主動關心'],
  },
  negative: {
    平台: ['操作不直覺', '通知太晚', '資訊不清楚'],
    供應商: ['遲到', '溝通不良', '施作粗糙', '現場加價', '沒有清理現場', '態度冷淡', '工具不齊'],
    客服: ['回覆太慢', '沒有解決問題', '電話難接通'],
  },
} as const

const tagsOf = (side: keyof typeof names, firstId: number): ScoreTag[] =>
  Object.entries(names[side])
    .flatMap(([ScoreTagTypeName, list]) => list.map((TagName: string) => ({ ScoreTagTypeName, TagName })))
    .map((tag, index) => ({
      ...tag,
      ScoreTagId: firstId + index,
      IsPositive: side === 'positive',
      IsPositiveName: side === 'positive' ? '正面' : '負面',
    }))

export const scoreTags = { IsPositiveTag: tagsOf('positive', 1), NotPositiveTag: tagsOf('negative', 101) }
