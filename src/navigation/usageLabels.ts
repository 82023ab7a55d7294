import { useAppStore } from '@/backend/store/appStore'
import type { Values } from './targets'

type Label = string | ((values: Values) => string)
export type Labels = Partial<Record<string, Label>>

export const silent = () => ''

/** Nothing is reported of a link that lacks its value, for it opens nothing. */
export const withValue = (start: string, name: string) => (values: Values) => (values[name] ? start + values[name] : '')

/** The same page without the value is reported by the code alone. */
const perhapsWith = (code: string, name: string) => (values: Values) =>
  values[name] ? `${code}_${values[name]}` : code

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
  linkRule: ({ linkType, link = '' }) => (linkType ? `linkRule_${linkType}_${link}`.slice(0, 99) : ''),
}

/** What usage reports call the target of a link: its page code, unless told otherwise. */
export function usageLabel(code: string, values: Values, own: Labels) {
  const label = own[code] ?? labels[code] ?? code
  return typeof label === 'function' ? label(values) : label
}
