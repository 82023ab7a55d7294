import { language } from './messages'

/** Of the words that hosts send in Chinese only, those that everybody meets. */
const english: Partial<Record<string, string>> = {
  廣告: 'Ad',

  一般點數: 'General points',
  現金點數: 'Cash points',
  會員點數: 'Member points',

  其他類: 'Other',
  運動類: 'Sport',
  休閒類: 'Leisure',
  公共類: 'Common',
  影視類: 'Film and music',
  學習類: 'Study',
  餐飲類: 'Dining',

  未繳費: 'Unpaid',
  部分繳費: 'Partly paid',
  已繳費: 'Paid',
  溢繳: 'Overpaid',

  信用卡: 'Credit card',
  現金: 'Cash',
  ATM轉帳: 'ATM transfer',
  超商繳費: 'Convenience store',
  超商代碼繳費: 'Convenience store',
  臨櫃繳款: 'At a bank counter',

  未付款: 'Unpaid',
  待補款: 'Balance due',
  已付款: 'Paid',
  已退款: 'Refunded',
  不須付款: 'Nothing to pay',

  訂單成立: 'Placed',
  處理中: 'In progress',
  已報價: 'Quoted',
  已安排: 'Arranged',
  待出貨: 'To be shipped',
  服務中: 'In service',
  已完成: 'Completed',
  已取消: 'Cancelled',

  訂單尚未付款: 'Not paid yet',
  尚未通知物流取件: 'Pick-up not requested',
  正在通知物流: 'Requesting the pick-up',
  寄件失敗: 'Sending failed',
  尚未取得託運單號: 'No tracking number yet',
  取件後提供: 'After the pick-up',
  待取件: 'Awaiting pick-up',
  已集貨: 'Picked up',
  轉運中: 'In transit',
  配送中: 'Out for delivery',
  已送達: 'Delivered',
  配送異常: 'Delivery problem',
  已退回: 'Returned to sender',
  無資料: 'Unknown',

  尚未通知廠商取件: 'Pick-up not requested',
  已通知廠商: 'Pick-up requested',
  已取件: 'Picked up',
  清洗中: 'Being washed',
  整燙中: 'Being ironed',
  已送回: 'Returned',

  媒合中: 'Matching',
  已結束: 'Ended',

  等待接單: 'Waiting',
  接單成功: 'Accepted',
  接單拒絕: 'Declined',
  等待取餐: 'Ready',
  已作廢: 'Void',

  一般訪客: 'Guest',
  廠商維修: 'Repairs',
  外送: 'Delivery',
  看屋: 'Viewing',
  居家服務: 'Home service',

  一: 'Mon',
  二: 'Tue',
  三: 'Wed',
  四: 'Thu',
  五: 'Fri',
  六: 'Sat',
  日: 'Sun',

  服務次數: 'Jobs',
  次: '',
  準時率: 'On time',
  好評率: 'Liked',
}

/** A host's word in the app's language; a word that isn't known stays as it is. For showing only, never to compare. */
export const hostWord = (word: string) => (language.value === 'en' ? english[word] : undefined) ?? word
