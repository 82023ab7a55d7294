/*
 * Binds this page's text lookups to its own texts and the options'.
 */
import { defineTexts } from '@/i18n/messages'
import optionTexts from '../options/zhTW.json'
import zhTW from './zhTW.json'

export const { t, tList } = defineTexts(zhTW, optionTexts)
