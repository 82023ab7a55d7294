/*
 * Lists two sample screens for choosing a community; it has no routes.
 */
import type { Area } from '../../area.ts'

export default {
  title: '社區選擇',
  samples: [
    { title: '選社區看包裹', address: '/communityList/postal', as: 'yijun' },
    { title: '選社區看告警，青禾居未啟用', address: '/communityList/BAalertList', as: 'yijun' },
  ],
} satisfies Area
