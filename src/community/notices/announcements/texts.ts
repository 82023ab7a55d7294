/*
 * Builds this folder's t from its own texts and the attachments'.
 */
import { defineTexts } from '@/i18n/messages'
import detailTexts from '../attachments/zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, detailTexts)
