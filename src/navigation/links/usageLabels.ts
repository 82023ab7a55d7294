import { decodeAgain } from '@/base/queryParameters'
import { useAppStore } from '@/backend/store/appStore'
import type { Values } from './targets'

type Label = string | ((values: Values) => string)
export type Labels = Partial<Record<string, Label>>

export const silent = () => ''

/** A link without its value opens nothing, so it isn't logged. */
export const withValue = (start: string, name: string) => (values: Values) => (values[name] ? start + values[name] : '')

/** For links that are refused offline. */
export const ifOnline = (label: (values: Values) => string) => (values: Values) =>
  useAppStore().onLineType ? label(values) : ''

/** Without the value, the label is just the code. */
const perhapsWith = (code: string, name: string) => (values: Values) =>
  values[name] ? `${code}_${values[name]}` : code

/** Web addresses in a link rule may be encoded once more than its other values. */
export const decodedLink = (link = '') => (link.includes('http') ? decodeAgain(link) : link)

const labels: Labels = {
  consultOption: silent,
  quickConsultation: silent,
  LS_S: silent,
  LS_S_Intro: silent,
  LS_S_Commodity: silent,
  LS_S_List: silent,
  LS_G_Commodity: silent,
  LS_G_List: silent,
  inviteFamily: silent,
  game: silent,
  'campaign-banner': silent,
  easylife: 'zoduzavo',
  mCard: 'memberCards',
  Ann: 'announcement',
  Cal: 'calendar',
  Col: 'collection',
  Gas: 'gas',
  login: 'barcode',
  Self: 'personal',
  bill: 'payment',
  PlusPay: '全盈+PAY',
  quiz: perhapsWith('quiz', 'quizId'),
  readingRoom: perhapsWith('readingRoom', 'link'),
  appointedStore: (values) => (useAppStore().loginStatus ? perhapsWith('appointedStore', 'keyword')(values) : ''),
  linkRule: ({ linkType, link }) => (linkType ? `linkRule_${linkType}_${decodedLink(link)}`.slice(0, 99) : ''),
}

/** The analytics label of a link's target; defaults to its page code. */
export function usageLabel(code: string, values: Values, own: Labels) {
  const label = own[code] ?? labels[code] ?? code
  return typeof label === 'function' ? label(values) : label
}

const ruleLabels = {
  Addetail_: ['0'],
  外開連結_: ['1', '6', '8', '19'],
  商品頁_: ['2', '11'],
  商品列表_: ['3'],
  market_intro_: ['4'],
  market_: ['5'],
  另開連結_: ['7', '14'],
  service_: ['9'],
  團購商品列表: ['10'],
  生活分類頁_: ['12'],
  生活服務介紹頁_: ['13'],
  即時油價資訊_: ['15'],
  發票對獎_: ['16'],
  加油站位置查詢_: ['17'],
  行動卡夾_: ['18'],
  社區情報站_: ['20'],
  生活便利通_: ['21'],
  Mobbo幣_: ['22'],
  兌換優惠券_: ['23'],
}

/** The prefix of a link rule's analytics label. */
export const getLinkRuleGaType = (code: string) => ({
  label: Object.entries(ruleLabels).find(([, codes]) => codes.includes(code))?.[0] ?? '',
})
