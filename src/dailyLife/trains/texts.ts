/*
 * Provides the lookup for the texts in zhTW.json.
 */
import { defineTexts } from '@/i18n/messages'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW)
