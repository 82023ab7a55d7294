/*
 * Registers two samples of one address page, opened as two different members.
 */
import type { Area } from '../../area.ts'

export default {
  title: '常用地址',
  samples: [
    { title: '管理常用地址', address: '/setting/profileAddress', as: 'yijun' },
    { title: '還沒有常用地址', address: '/setting/profileAddress', as: 'zhihao' },
  ],
} satisfies Area
