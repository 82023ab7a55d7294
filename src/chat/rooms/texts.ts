/*
 * Gives the room list its `t`, from its own and the room's texts.
 */
import { defineTexts } from '@/i18n/messages'
import roomTexts from '../room/zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, roomTexts)
