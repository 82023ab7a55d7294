/*
 * Builds the web address of an article from its id and opens it in `Browser`, after logging which
 * part of the page was tapped.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { url, type Id } from '@/backend/http'
import { Browser } from '@/navigation/browser/browser'
import { t } from '../texts'

export const articleAddress = (id: Id) => EnvConfig.CMSUrl + url`v3newsDetail/${id}`

export function openArticle(id: Id, from: 'banner' | 'recommend' | 'category') {
  void $firebaseLogEvent('content', `${from}_newsDetail_${id}`)
  void Browser(articleAddress(id), { title: t('InformationStation.MainTabTitle') })
}
