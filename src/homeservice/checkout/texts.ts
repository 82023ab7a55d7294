/*
 * Binds the text lookups to the checkout, address and invoice messages together.
 */
import { defineTexts } from '@/i18n/messages'
import addressTexts from '../address/zhTW.json'
import invoiceTexts from '../invoice/zhTW.json'
import zhTW from './zhTW.json'

export const { t, tList } = defineTexts(zhTW, addressTexts, invoiceTexts)
