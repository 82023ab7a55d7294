/*
 * Serves the bill payment page under the `bank-pay` host and tells the app where to find it,
 * passing on the requested `location`. The rest is samples that open the order and payment records
 * as different members.
 */
import type { Area } from '../../area.ts'
import { site } from '../../site.ts'

export default {
  title: '訂單及紀錄',
  hosts: { 'bank-pay': site(`${import.meta.dirname}/bank-pay.html`, '生活繳費') },
  routes: {
    core: [
      {
        method: 'GET',
        path: '/Pay/Login',
        scheme: 'CommunityUser',
        query: { location: 'text' },
        // Built from the request's own host header, so the address works under whatever name the
        // client reached the sandbox by.
        answer: ({ header, text }) => `http://${header('host')}/hosts/bank-pay/?location=${text('location')}`,
      },
    ],
  },
  samples: [
    { title: '訂單及紀錄', address: '/orderRecord/orderRecord', as: 'yijun' },
    { title: '訂單及紀錄，試辦社區', address: '/orderRecord/orderRecord', as: 'zhiming' },
    { title: '生活繳費紀錄', address: '/orderRecord/paymentRecord', as: 'yijun' },
    { title: '我的特約方案', address: '/appointedStore/appointedStoreOrderRecord', as: 'yijun' },
    { title: '我的特約方案，沒有方案', address: '/appointedStore/appointedStoreOrderRecord', as: 'jiahao' },
  ],
} satisfies Area
