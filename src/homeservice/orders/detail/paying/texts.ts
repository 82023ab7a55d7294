/*
 * Gives the payment code one `t` over the texts of four JSON files.
 */
import { defineTexts } from '@/i18n/messages'
import shared from '../../../payment/zhTW.json'
import more from '../more/zhTW.json'
import detail from '../zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, shared, more, detail)
