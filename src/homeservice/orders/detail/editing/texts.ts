/*
 * Gives the editors one `t` for their own texts and the address texts.
 */
import { defineTexts } from '@/i18n/messages'
import addressTexts from '../../../address/zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, addressTexts)
