/** How a buyer has heard of a service. */
export const channels: Record<number, string> = {
  1: 'Dovrin App',
  2: '社區公告或海報',
  3: '親友推薦',
  4: '管理室推薦',
  6: '網路搜尋',
  10: '服務人員介紹',
  99: '其他',
}
