/*
 * Provides text lookup over the profile, settings and community frame texts together.
 */
import frameTexts from '@/community/frame/zhTW.json'
import { defineTexts } from '@/i18n/messages'
import settingsTexts from '@/settings/zhTW.json'
import zhTW from './zhTW.json'

export const { t, tList } = defineTexts(zhTW, settingsTexts, frameTexts)
