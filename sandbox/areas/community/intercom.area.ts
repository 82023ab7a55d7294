/*
 * Contributes only sample addresses for the intercom pages, opened as users in different
 * situations, without routes, seed data or actions.
 */
import type { Area } from '../../area.ts'

export default {
  title: '對講機',
  samples: [
    { title: '對講機開通中', address: '/intercom/intercomOpen', as: 'yijun' },
    { title: '對講機開通中，社區都沒有啟用', address: '/intercom/intercomOpen', as: 'yating' },
    { title: '還沒安裝對講機 App', address: '/intercom/intercomNoInstall/18030501', as: 'yijun' },
    { title: '社區沒有啟用對講機', address: '/intercom/intercomNoService/21090302', as: 'yijun' },
  ],
} satisfies Area
