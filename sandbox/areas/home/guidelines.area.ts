/*
 * Lists the design guideline pages as samples and adds no routes, data or actions. Some addresses
 * appear twice to show a filled and an empty state: the Tool pages differ by the id in the
 * address, the Account pages by the person who opens them.
 */
import type { Area } from '../../area.ts'

export default {
  title: '設計規範',
  samples: [
    { title: '按鈕', address: '/guideline/Button', as: 'yijun', showsLoadingStates: true },
    { title: '輸入框', address: '/guideline/input', as: 'yijun' },
    { title: '列表', address: '/guideline/List', as: 'yijun', showsErrors: true, showsLoadingStates: true },
    { title: '長列表與分頁', address: '/guideline/PagedList', as: 'yijun' },
    { title: '圖片上的導覽列', address: '/guideline/PictureBar', as: 'yijun' },
    { title: '標籤與標示', address: '/guideline/Signs', as: 'yijun', showsLoadingStates: true },
    { title: '圖片、條碼與裝置', address: '/guideline/Media', as: 'yijun' },
    { title: '社區工具與廣告', address: '/guideline/Community', as: 'yijun' },
    { title: '社區工具頁', address: '/guideline/Tool/18030501', as: 'yijun' },
    { title: '社區工具頁，沒有內容', address: '/guideline/Tool/21090302', as: 'yijun' },
    { title: 'PIN 碼與地址', address: '/guideline/Account', as: 'yijun' },
    { title: 'PIN 碼與地址，都還沒設定', address: '/guideline/Account', as: 'zhihao' },
  ],
} satisfies Area
