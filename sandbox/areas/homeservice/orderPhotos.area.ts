/*
 * Saves the upload in file0 and answers with a one-entry list whose FileUrl is saveFile's result.
 */
import type { Area } from '../../area.ts'

export default {
  title: '訂單照片',
  routes: {
    ecommerce: [
      {
        method: 'POST',
        path: '/Order/UpdateOrderImgWarterMark',
        scheme: 'DeviceToken',
        body: { file0: 'file' },
        answer: ({ saveFile }) => [{ FileUrl: saveFile('file0') }],
      },
    ],
  },
} satisfies Area
