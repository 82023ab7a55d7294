/*
 * Gives the store plans a `t` that reads the community records' texts.
 */
import { defineTexts } from '@/i18n/messages'
import recordTexts from '@/community/records/zhTW.json'

export const { t } = defineTexts(recordTexts)
