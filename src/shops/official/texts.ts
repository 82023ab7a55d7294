/*
 * Builds the text lookup of the official stores from their own texts, the shared shop texts and
 * the fuel texts.
 */
import { defineTexts } from '@/i18n/messages'
import fuelTexts from '@/dailyLife/fuel/zhTW.json'
import storeTexts from '../zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, storeTexts, fuelTexts)
