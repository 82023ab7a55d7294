/*
 * Accepts the file attached to feedback and answers with what saveFile returns for it.
 */
import type { Area } from '../../area.ts'

export default {
  title: '意見反映',
  routes: {
    core: [
      {
        method: 'POST',
        path: '/v3.2/Feedback/UploadFile',
        scheme: 'CommunityUser',
        body: { File: 'file', ComId: 'text' },
        answer: ({ saveFile }) => saveFile('File'),
      },
    ],
  },
} satisfies Area
