/*
 * Combines the order page's own texts with those for parcels, for lookup through one pair of
 * functions.
 */
import { defineTexts } from '@/i18n/messages'
import parcelTexts from './parcels/zhTW.json'
import zhTW from './zhTW.json'

export const { t, tList } = defineTexts(zhTW, parcelTexts)
