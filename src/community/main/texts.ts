/*
 * Builds this folder's t from its own texts and the frame's.
 */
import { defineTexts } from '@/i18n/messages'
import frameTexts from '../frame/zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, frameTexts)
