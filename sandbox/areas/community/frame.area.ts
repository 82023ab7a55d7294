import type { Area } from '../../area.ts'

export default {
  title: '社區選擇',
  actions: {
    enablePagelessTools: {
      title: '為所有社區開通智慧櫃與緊急求救',
      run({ world }) {
        for (const { tools } of world.communities) Object.assign(tools, { 42: 0, 60: 0 })
        return '這兩項功能沒有自己的頁面，點了不會有反應。'
      },
    },
  },
  samples: [
    { title: '選社區看包裹', address: '/communityList/postal', as: 'yijun' },
    { title: '選社區看告警，青禾居未啟用', address: '/communityList/BAalertList', as: 'yijun' },
  ],
} satisfies Area
