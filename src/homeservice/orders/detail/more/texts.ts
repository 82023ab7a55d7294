/*
 * Gives this folder one `t` over its own, the chat's and the order's texts.
 */
import { defineTexts } from '@/i18n/messages'
import detail from '../zhTW.json'
import consultationTexts from '@/chat/consultations/zhTW.json'
import roomTexts from '@/chat/room/zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, consultationTexts, roomTexts, detail)
