/*
 * Builds the text lookup of the partner stores from their own texts and the shared shop texts.
 */
import { defineTexts } from '@/i18n/messages'
import storeTexts from '../zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, storeTexts)
