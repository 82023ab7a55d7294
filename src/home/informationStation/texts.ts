/*
 * Builds this folder's `t` from its own and the navigation texts.
 */
import { defineTexts } from '@/i18n/messages'
import navigationTexts from '@/navigation/zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, navigationTexts)
