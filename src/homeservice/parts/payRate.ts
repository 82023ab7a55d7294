import { language } from '@/i18n/messages'

/**
 * A discount rate as the app's language tells it. The server's 9 and 85 read "打 9 折" and "打 85 折": the buyer pays 90 %
 * and 85 %.
 */
export const payRate = (rate: number) => (language.value === 'zhTW' || rate >= 10 ? rate : Math.round(rate * 100) / 10)
