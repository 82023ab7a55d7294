/*
 * Gives visitor pages one `t` for their own and household-group texts.
 */
import { defineTexts } from '@/i18n/messages'
import householdTexts from '../householdGroups/zhTW.json'
import zhTW from './zhTW.json'

export const { t } = defineTexts(zhTW, householdTexts)
