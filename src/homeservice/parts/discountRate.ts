import { language } from '@/i18n/messages'

/** A discount rate as the app's language tells it: the server's 9 and 85 read "打 9 折" and "打 85 折", or 10 % and 15 % off. */
export const discountRate = (rate: number) =>
  language.value === 'zhTW' ? rate : 100 - (rate >= 10 ? rate : Math.round(rate * 10))
