import type { Area } from '../../area.ts'

export default {
  title: '設定',
  routes: {
    core: [
      {
        method: 'PUT',
        path: '/Account/Pic',
        scheme: 'CommunityUserToken',
        body: { Pic: 'file' },
        answer: ({ member, saveFile }) => void (member.picture = saveFile('Pic')),
      },
    ],
  },
  samples: [
    { title: '變更密碼', address: '/setting/changePassword', as: 'yijun' },
    { title: '第一次設定密碼', address: '/setting/changePassword?userType=guest', as: 'shufen', view: 'loginScreen' },
  ],
} satisfies Area
