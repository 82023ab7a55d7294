/*
 * Fills the stores for builder pages with answers from the endpoints. One function loads the
 * builder list and selects its first community, the other stores a redirect just as
 * `requestBuilderService` does.
 */
import { constructionActionRedirect } from '@/backend/endpoints/construction'
import { userGetActionByCom } from '@/backend/endpoints/constructionArea'
import { dataOf, listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { useNoticeStore } from '../noticeStore'

export async function selectBuilderCommunity() {
  const store = useAppStore()
  store.constructionList = listFrom(await userGetActionByCom())
  // Without the fallback, an empty list would select the text "undefined".
  store.setSelectedCommunity(String(store.constructionList[0]?.com_id ?? ''))
}

export async function handOverBuilderConsent() {
  const answer = await constructionActionRedirect({ ConstructionMainId: 12, ConstructionActionModelId: 5 })
  useNoticeStore().constructionMemberAuthData = dataOf(answer)
}
