/*
 * Merges the upgrade's own texts with the member, settings and welcome texts behind one `t`.
 */
import { defineTexts } from '@/i18n/messages'
import settingsTexts from '@/settings/zhTW.json'
import welcomeTexts from '@/shell/memberUpgrade/zhTW.json'
import memberTexts from '../zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, memberTexts, settingsTexts, welcomeTexts)
