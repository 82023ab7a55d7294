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
} satisfies Area
